import * as v from 'valibot';
import { isJsonNode, type BodyDoc } from '../../document/body-doc';
import { pageEndpoints } from '../../document/page-endpoints';
import { seedClaimAnswerOf } from '../../document/seed-claim';
import { endpoint, orAbsent } from '../../http/endpoint';
import { viewKeyEntries } from '../../table-view/view-ref';
import { ROW_PATH } from './row-endpoints';

const { importImage, importFile, createBookmark } = pageEndpoints;
const withUrl = v.object({ url: v.string(), ...viewKeyEntries });

/** Undefined when the value cannot be the id of an update. */
const updateIdShape = v.pipe(v.optional(v.unknown(), 'absent'), v.transform(updateIdOf));

/** A row's body: its log of updates, and what the editor asks of the site for pictures, files and bookmarks. */
export const rowBodyEndpoints = {
  /** Told the last id that the device holds, and how many updates it has so far, the site sends only the later ones. */
  readUpdates: endpoint({
    method: 'GET',
    path: `${ROW_PATH}/updates`,
    query: v.object({ after: orAbsent(v.string()), held: orAbsent(v.string()), ...viewKeyEntries }),
    answer: v.object({
      // A wrong log fails the read. If it counted as empty, the body would be seeded a second time.
      data: v.array(v.string()),
      content: v.fallback(v.nullish(v.custom<BodyDoc>(isJsonNode), null), null),
      bodyWrittenOutside: v.fallback(v.optional(v.boolean(), false), false),
      bodyWrittenAt: v.fallback(v.nullish(v.string(), null), null),
      /** Of the log's last update; null for an empty log. Without it the device keeps no copy. */
      last_id: updateIdShape,
      /** The id that `data` follows; null when it is the whole log. */
      after: updateIdShape,
    }),
  }),
  /** Like a page's update, it is passed on as it was sent. */
  sendUpdate: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/updates`,
    body: v.object({ payload: v.string(), ...viewKeyEntries }),
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  claimSeed: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/updates/seed-claim`,
    body: v.object(viewKeyEntries),
    whenLost: 'again',
    does: 'set',
    answer: v.pipe(v.unknown(), v.transform(seedClaimAnswerOf)),
  }),

  importPicture: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/import-picture`,
    body: withUrl,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: importImage.answer,
  }),
  importFile: endpoint({
    method: 'POST',
    path: `${ROW_PATH}/import-file`,
    body: withUrl,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: importFile.answer,
  }),
  readBookmark: endpoint({
    method: 'GET',
    path: `${ROW_PATH}/bookmark-preview`,
    query: withUrl,
    answer: createBookmark.answer,
  }),
};

function updateIdOf(sent: unknown): number | null | undefined {
  const id = typeof sent === 'string' ? Number(sent) : sent;
  return id === null || Number.isSafeInteger(id) ? (id as number | null) : undefined;
}
