import * as v from 'valibot';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import { pageEndpoints } from '../../document/page-endpoints';
import { seedClaimAnswerOf } from '../../document/seed-claim';
import { endpoint, lenientOptional } from '../../http/endpoint';
import { viewKeyEntries } from '../../table-view/view-ref';
import { ROW_PATH } from './row-endpoints';

const { importImage, importFile, createBookmark } = pageEndpoints;
const urlShape = v.object({ url: v.string(), ...viewKeyEntries });

/** Undefined if the value is not a valid id of an update. */
const updateIdShape = v.pipe(v.optional(v.unknown(), 'absent'), v.transform(updateIdOf));

/** The requests for a row's body: its log of updates, and the pictures, files and bookmarks in its editor. */
export const rowBodyEndpoints = {
  /** If the request names the last update that the device has and their number, the site sends only later updates. */
  readUpdates: endpoint({
    method: 'GET',
    path: `${ROW_PATH}/updates`,
    query: v.object({
      after: lenientOptional(v.string()),
      held: lenientOptional(v.string()),
      ...viewKeyEntries,
    }),
    answer: v.object({
      // A broken log makes the read fail. If it counted as empty, the initial content would be inserted a second time.
      data: v.array(v.string()),
      content: v.fallback(v.nullish(v.custom<BodyDoc>(isJsonNode), null), null),
      bodyWrittenOutside: v.fallback(v.optional(v.boolean(), false), false),
      /**
       * The id of the last update in the log. Null if the log is empty. If it is missing, the device stores no copy.
       */
      last_id: updateIdShape,
      /** The id of the update before the first one in `data`. Null if `data` is the whole log. */
      after: updateIdShape,
    }),
  }),
  /**
   * The site stores the update in the log and passes it on to the other windows. It must not change it, for the reason
   * that `sendUpdate` in `page-endpoints` gives.
   */
  sendUpdate: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/updates`,
    body: v.object({ payload: v.string(), ...viewKeyEntries }),
    whenLost: 'again',
    does: 'act',
    answer: 'none',
  }),
  /**
   * Asks whether this window may insert a body that was written outside the editor, for example by an agent. Only one
   * of the windows that show it may do so.
   */
  claimSeed: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/updates/seed-claim`,
    body: v.object(viewKeyEntries),
    whenLost: 'again',
    does: 'act',
    answer: v.pipe(v.unknown(), v.transform(seedClaimAnswerOf)),
  }),

  importPicture: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/import-picture`,
    body: urlShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: importImage.answer,
  }),
  importFile: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/import-file`,
    body: urlShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: importFile.answer,
  }),
  readBookmark: endpoint({
    method: 'GET',
    path: `${ROW_PATH}/bookmark-preview`,
    query: urlShape,
    answer: createBookmark.answer,
  }),
};

function updateIdOf(sent: unknown): number | null | undefined {
  const id = typeof sent === 'string' ? Number(sent) : sent;
  return id === null || Number.isSafeInteger(id) ? (id as number | null) : undefined;
}
