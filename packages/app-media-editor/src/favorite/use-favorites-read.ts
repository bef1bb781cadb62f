/*
 * Turns the flags of the favourites store into one `Read` value, which includes a way to try again
 * after a failure.
 */
import { failedRead, heldRows, type Read } from '@velmora/core/async/read';
import type { Favorite } from '@velmora/core/media-editor/favorite/favorite-requests';
import { FAVORITE_WORDS } from '@velmora/core/media-editor/favorite/favorite-words';
import { loadFavorites } from '@velmora/hooks/media-editor/favorite/favorite-reads';
import { useFavoriteList } from '@velmora/hooks/media-editor/favorite/use-favorite-list';
import { useMediaEditor } from '@velmora/hooks/media-editor/frame/media-editor-context';

export function useFavoritesRead(): Read<readonly Favorite[]> {
  const { stores } = useMediaEditor();
  const { favorites, hasLoaded, isLoading, hasFailed } = useFavoriteList(stores.favorites, (list) => list);
  // While a new attempt is running, the old failure is not reported.
  const failed =
    hasFailed && !isLoading && failedRead(FAVORITE_WORDS.failed, () => void loadFavorites(stores));
  // `hasLoaded` alone does not prove success, so a failed read must not pass as a complete list.
  return heldRows(favorites, hasLoaded && !hasFailed, failed);
}
