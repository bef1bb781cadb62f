import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { mediaAccess } from '../asset/asset';

const favoriteRow = v.object({
  id: idAsText,
  name: v.string(),
  priority: v.nullish(v.number(), 0),
  asset_count: v.nullish(v.number(), 0),
  created_at: v.nullish(v.string(), null),
  access: v.nullish(mediaAccess, {}),
});
export type FavoriteRow = v.InferOutput<typeof favoriteRow>;

const favoriteFields = v.object({ name: v.string() });
export type FavoriteFields = v.InferOutput<typeof favoriteFields>;

export const listFavoritesEndpoint = endpoint({
  method: 'GET',
  path: '/media-editor/api/favorites',
  query: v.object({ with_files: v.optional(v.literal('1')) }),
  answer: v.object({ data: rowsOf(favoriteRow) }),
});

export const createFavoriteEndpoint = endpoint({
  method: 'POST',
  path: '/media-editor/api/favorites',
  body: favoriteFields,
  whenLost: 'if-missing',
  answer: v.object({ data: favoriteRow }),
});

export const updateFavoriteEndpoint = endpoint({
  method: 'PATCH',
  path: '/media-editor/api/favorites/:id',
  body: favoriteFields,
  whenLost: 'again',
  isPatient: true,
  answer: v.object({ data: favoriteRow }),
});

export const deleteFavoriteEndpoint = endpoint({
  method: 'DELETE',
  path: '/media-editor/api/favorites/:id',
  whenLost: 'again',
  answer: 'none',
});

export const placeInFavoriteEndpoint = endpoint({
  method: 'POST',
  path: '/media-editor/api/favorites/:id/place',
  body: v.object({ asset_id: v.string(), inside: v.boolean() }),
  whenLost: 'again',
  isPatient: true,
  does: 'set',
  answer: 'none',
});
