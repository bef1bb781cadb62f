/*
 * Reads the favourites into their store, where only the newest of several overlapping reads may
 * replace the rows or end the loading state.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { readFavorites } from '@velmora/core/media-editor/favorite/favorite-requests';
import type { FavoriteStore } from './favorite-store';

export interface FavoriteLists {
  favorites: FavoriteStore;
  http: HttpClient;
}

/** If the read fails, the list stays as it is. */
export async function loadFavorites({ favorites, http }: FavoriteLists): Promise<void> {
  const { beginRead, setFavorites, endRead, withFiles } = favorites.getState();
  const isNewest = beginRead();
  let outcome: 'failed' | undefined;
  try {
    const rows = await readFavorites(http, { withFiles });
    if (isNewest()) setFavorites(rows);
  } catch (error) {
    logError('Failed to load favorites:', error);
    outcome = 'failed';
  }
  // An older read that ends late, even with an error, must not clear `isLoading` or overwrite the
  // outcome of the newer one.
  if (isNewest()) endRead(outcome);
}
