import * as v from 'valibot';
import { clientKeyEntry } from '../http/client-key';
import { endpoint, idAsText } from '../http/endpoint';
import { permissionEndpointsUnder } from '../permission/permission-requests';
import { shareEndpointsUnder } from '../sharing/share-endpoints';
import { isJsonNode, type BodyDoc } from './body-doc';
import { duplicateRemapOf } from './duplicate-remap';
import { seedClaimAnswerOf } from './seed-claim';

export const DOCUMENT_PAGES_PATH = '/document/api/pages';
export const PAGE_PATH = `${DOCUMENT_PAGES_PATH}/:id` as const;

const textOrNull = v.fallback(v.nullish(v.string(), null), null);
const bodyShape = v.custom<BodyDoc>(isJsonNode);
const WithId = v.object({ id: idAsText });
const WithUrl = v.object({ url: v.string() });
const EditTime = v.nullish(v.object({ updated_at: textOrNull }));
const Move = v.object({ parent_id: v.nullable(v.string()), position: v.number() });

export const pageEndpoints = {
  create: endpoint({
    method: 'POST',
    path: DOCUMENT_PAGES_PATH,
    body: v.object({
      parent_id: v.nullable(v.string()),
      place: v.optional(v.string()),
      ...clientKeyEntry,
    }),
    answer: WithId,
  }),
  /** A move and a rename share one route. */
  update: endpoint({
    method: 'PATCH',
    path: PAGE_PATH,
    body: v.union([Move, v.object({ title: v.string() })]),
    answer: EditTime,
  }),
  delete: endpoint({ method: 'DELETE', path: PAGE_PATH, answer: 'none' }),
  forceDelete: endpoint({ method: 'DELETE', path: `${PAGE_PATH}/force`, answer: 'none' }),
  archive: endpoint({ method: 'POST', path: `${PAGE_PATH}/archive`, answer: 'none' }),
  unarchive: endpoint({ method: 'POST', path: `${PAGE_PATH}/unarchive`, answer: 'none' }),
  restore: endpoint({ method: 'POST', path: `${PAGE_PATH}/restore`, answer: 'none' }),
  duplicate: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/duplicate`,
    body: v.object(clientKeyEntry),
    answer: WithId,
  }),
  toggleLock: endpoint({
    method: 'PATCH',
    path: `${PAGE_PATH}/lock`,
    answer: v.object({ locked: v.boolean() }),
  }),
  toggleFavorite: endpoint({
    method: 'PATCH',
    path: `${PAGE_PATH}/favorite`,
    answer: v.object({ favorite: v.boolean() }),
  }),
  saveSettings: endpoint({
    method: 'PATCH',
    path: `${PAGE_PATH}/settings`,
    body: v.object({ wide_mode: v.optional(v.boolean()), small_text: v.optional(v.boolean()) }),
    answer: EditTime,
  }),

  readUpdates: endpoint({
    method: 'GET',
    path: `${PAGE_PATH}/updates`,
    answer: v.object({
      // A wrong log fails the read. If it counted as empty, the body would be seeded a second time.
      data: v.array(v.string()),
      content: v.fallback(v.nullish(bodyShape, null), null),
      remap: v.pipe(v.optional(v.unknown(), null), v.transform(duplicateRemapOf)),
      bodyWrittenOutside: v.fallback(v.optional(v.boolean(), false), false),
      bodyWrittenAt: textOrNull,
    }),
  }),
  sendUpdate: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/updates`,
    body: v.object({ payload: v.string() }),
    answer: 'none',
  }),
  saveContent: endpoint({
    method: 'PUT',
    path: `${PAGE_PATH}/content`,
    body: v.object({ content: bodyShape }),
    answer: 'none',
  }),
  claimSeed: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/updates/seed-claim`,
    answer: v.pipe(v.unknown(), v.transform(seedClaimAnswerOf)),
  }),
  consumeRemap: endpoint({ method: 'POST', path: `${PAGE_PATH}/consume-remap`, answer: 'none' }),

  importImage: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/images/import`,
    body: WithUrl,
    answer: WithUrl,
  }),
  importFile: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/files/import`,
    body: WithUrl,
    answer: v.object({
      url: v.string(),
      name: textOrNull,
      size: v.fallback(v.nullish(v.number(), null), null),
      mime: textOrNull,
    }),
  }),
  createBookmark: endpoint({
    method: 'POST',
    path: `${PAGE_PATH}/bookmark`,
    body: WithUrl,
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

/** The route `update` as a move calls it: the response is not read, so it may be empty. */
export const movePageEndpoint = endpoint({ method: 'PATCH', path: PAGE_PATH, body: Move, answer: 'none' });
