/*
 * Declares the requests for favourites and checks the rows that the site returns. The functions in
 * the requests module read, create, rename and delete through these endpoints, while `place` is
 * called from the asset requests to put an asset in or take it out.
 */
import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccessShape } from '../asset/asset';

/**
 * A missing or null priority or count becomes 0 and a missing access becomes an empty object, so
 * callers never meet null there.
 */
const favoriteRowShape = v.object({
  id: idAsText,
  name: v.string(),
  priority: v.nullish(v.number(), 0),
  asset_count: v.nullish(v.number(), 0),
  created_at: v.nullish(v.string(), null),
  access: v.nullish(mediaAccessShape, {}),
});
export type FavoriteRow = v.InferOutput<typeof favoriteRowShape>;

const favoriteFieldsShape = v.object({ name: v.string() });
export type FavoriteFields = v.InferOutput<typeof favoriteFieldsShape>;

/**
 * Only `create` differs in `whenLost`: repeating it blindly could make a second favourite, while
 * the other changes end in the same state when repeated.
 */
export const favoriteEndpoints = {
  list: endpoint({
    method: 'GET',
    path: '/media-editor/api/favorites',
    query: v.object({ with_files: v.optional(v.literal('1')) }),
    answer: v.object({ data: rowsOf(favoriteRowShape) }),
  }),
  create: endpoint({
    method: 'POST',
    path: '/media-editor/api/favorites',
    body: favoriteFieldsShape,
    whenLost: 'if-missing',
    answer: v.object({ data: favoriteRowShape }),
  }),
  update: endpoint({
    method: 'PATCH',
    path: '/media-editor/api/favorites/:id',
    body: favoriteFieldsShape,
    whenLost: 'again',
    isPatient: true,
    answer: v.object({ data: favoriteRowShape }),
  }),
  delete: endpoint({
    method: 'DELETE',
    path: '/media-editor/api/favorites/:id',
    whenLost: 'again',
    answer: 'none',
  }),
  place: endpoint({
    method: 'POST',
    path: '/media-editor/api/favorites/:id/place',
    body: v.object({ asset_id: v.string(), inside: v.boolean() }),
    whenLost: 'again',
    isPatient: true,
    does: 'set',
    answer: 'none',
  }),
};
