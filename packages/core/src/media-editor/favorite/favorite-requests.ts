/*
 * Reads and changes favourites through their endpoints and converts each returned row to the shape
 * used by the rest of the program. Creating and deleting also pass a `look`, which reads the list
 * to find out whether the change took effect.
 */
import { call } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { favoriteEndpoints, type FavoriteFields, type FavoriteRow } from './favorite-endpoints';
import { isSameText } from '../../text/same-text';

/** A folder of assets (蒐藏庫). Its permissions also apply to the assets in it. */
export interface Favorite extends Omit<FavoriteRow, 'asset_count'> {
  assets_count: number;
}

function toFavorite({ asset_count, ...same }: FavoriteRow): Favorite {
  return { ...same, assets_count: asset_count };
}

/** With `withFiles`, a favourite's count includes its file assets. */
export async function readFavorites(http: HttpClient, { withFiles = false } = {}): Promise<Favorite[]> {
  // The key is left out when files are not wanted, because the query accepts no value except '1'.
  const { data } = await call(http, favoriteEndpoints.list, { query: withFiles ? { with_files: '1' } : {} });
  return data.map(toFavorite);
}

export async function createFavorite(http: HttpClient, body: FavoriteFields): Promise<Favorite> {
  const look = lookInList(favoriteEndpoints.create, {
    read: async () => (await call(http, favoriteEndpoints.list)).data,
    // The new favourite has no known id yet, so it is recognised by its name.
    isSent: ({ name }) => isSameText(name, body.name),
    // Wraps the found row like the answer of the create request, so both ways end in the same
    // `.data`.
    answerOf: (data) => ({ data }),
  });
  return toFavorite((await call(http, favoriteEndpoints.create, { body, look })).data);
}

export const renameFavorite = async (http: HttpClient, id: string, name: string): Promise<Favorite> =>
  toFavorite((await call(http, favoriteEndpoints.update, { params: { id }, body: { name } })).data);

export function deleteFavorite(http: HttpClient, id: string): Promise<void> {
  // The deletion counts as done once no favourite in the list has this id.
  const look = async () => !(await readFavorites(http)).some((favorite) => favorite.id === id);
  return call(http, favoriteEndpoints.delete, { params: { id }, look });
}
