import * as v from 'valibot';
import { endpoint, idAsText } from '../http/endpoint';
import { permissionEndpointsUnder } from '../permission/permission-requests';
import { shareEndpointsUnder } from '../sharing/share-endpoints';
import { isJsonNode, type BodyDoc } from './body-doc';
import { duplicateRemapOf } from './duplicate-remap';
import { seedClaimAnswerOf } from './seed-claim';

export const DOCUMENT_PAGES_PATH = '/document/api/pages';
const PAGE_PATH = `${DOCUMENT_PAGES_PATH}/:id` as const;

const textOrNull = v.fallback(v.nullish(v.string(), null), null);
const bodyShape = v.custom<BodyDoc>(isJsonNode);
const idShape = v.object({ id: idAsText });
const urlShape = v.object({ url: v.string() });
const editTimeShape = v.nullish(v.object({ updated_at: textOrNull }));
const moveShape = v.object({ parent_id: v.nullable(v.string()), position: v.number() });

export const pageEndpoints = {
  create: endpoint({
    method: 'POST',
    path: DOCUMENT_PAGES_PATH,
    body: v.object({
      parent_id: v.nullable(v.string()),
      place: v.optional(v.string()),
    }),
    whenLost: 'if-missing',
    isPatient: true,
    answer: idShape,
  }),
  /** Moves or renames a page. */
  update: endpoint({
    method: 'PATCH',
    path: PAGE_PATH,
    body: v.union([moveShape, v.object({ title: v.string() })]),
    whenLost: 'again',
    answer: editTimeShape,
  }),
  delete: endpoint({ method: 'DELETE', path: PAGE_PATH, whenLost: 'again', answer: 'none' }),
  forceDelete: endpoint({ method: 'DELETE', path: `${PAGE_PATH}/force`, whenLost: 'again', answer: 'none' }),
  archive: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/archive`,
    whenLost: 'if-missing',
    does: 'set',
    answer: 'none',
  }),
  unarchive: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/unarchive`,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  restore: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/restore`,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  duplicate: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/duplicate`,
    whenLost: 'if-missing',
    isLong: true,
    answer: idShape,
  }),
  toggleLock: endpoint({
    method: 'PATCH',
    path: `${PAGE_PATH}/lock`,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: v.object({ locked: v.boolean() }),
  }),
  toggleFavorite: endpoint({
    method: 'PATCH',
    path: `${PAGE_PATH}/favorite`,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: v.object({ favorite: v.boolean() }),
  }),
  saveSettings: endpoint({
    method: 'PATCH',
    path: `${PAGE_PATH}/settings`,
    body: v.object({ wide_mode: v.optional(v.boolean()), small_text: v.optional(v.boolean()) }),
    whenLost: 'again',
    isPatient: true,
    answer: editTimeShape,
  }),

  readUpdates: endpoint({
    method: 'GET',
    path: `${PAGE_PATH}/updates`,
    answer: v.object({
      // A broken log makes the read fail. If it counted as empty, the initial content would be inserted a second time.
      data: v.array(v.string()),
      content: v.fallback(v.nullish(bodyShape, null), null),
      remap: v.pipe(v.optional(v.unknown(), null), v.transform(duplicateRemapOf)),
      bodyWrittenOutside: v.fallback(v.optional(v.boolean(), false), false),
    }),
  }),
  /**
   * The site stores each update in the log and passes it on to the other windows. It must not change it, because an
   * update lists all text that its author has deleted. If a deleted line contains other text, that text had not reached
   * the author yet, so the other windows write it again.
   */
  sendUpdate: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/updates`,
    body: v.object({ payload: v.string() }),
    whenLost: 'again',
    does: 'act',
    answer: 'none',
  }),
  saveContent: endpoint({
    method: 'PUT',
    path: `${PAGE_PATH}/content`,
    body: v.object({ content: bodyShape }),
    whenLost: 'again',
    answer: 'none',
  }),
  /**
   * Asks whether this window may insert a body that was written outside the editor, for example by an agent. Only one
   * of the windows that show it may do so.
   */
  claimSeed: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/updates/seed-claim`,
    whenLost: 'again',
    does: 'act',
    answer: v.pipe(v.unknown(), v.transform(seedClaimAnswerOf)),
  }),
  consumeRemap: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/consume-remap`,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),

  importImage: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/images/import`,
    body: urlShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: urlShape,
  }),
  importFile: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/files/import`,
    body: urlShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: urlShape,
  }),
  createBookmark: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/bookmark`,
    body: urlShape,
    whenLost: 'again',
    isLong: true,
    does: 'ask',
    answer: v.object({
      url: v.string(),
      title: textOrNull,
      description: textOrNull,
      image: textOrNull,
      site: textOrNull,
    }),
  }),

  ...shareEndpointsUnder(PAGE_PATH),
  readPermissions: permissionEndpointsUnder(PAGE_PATH).read,
};

/** The same request as `update`, for moving a page. Its response is not used, so it may be empty. */
export const movePageEndpoint = endpoint({
  method: 'PATCH',
  path: PAGE_PATH,
  body: moveShape,
  whenLost: 'again',
  answer: 'none',
});
