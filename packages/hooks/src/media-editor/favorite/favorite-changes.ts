import { failedWords } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import {
  createFavorite,
  deleteFavorite,
  type Favorite,
  renameFavorite as saveName,
} from '@velmora/core/media-editor/favorite/favorite-requests';
import { loadAssets, refreshAssetCounts } from '../asset/asset-reads';
import type { AssetWork } from '../asset/asset-work';
import { loadFavorites } from './favorite-reads';

/** 新增蒐藏庫. Returns null if the site refuses it, or if no response tells whether it was created. */
export async function addFavorite(work: AssetWork, name: string): Promise<Favorite | null> {
  const { append } = work.favorites.getState();
  try {
    const favorite = await createFavorite(work.http, { name });
    append(favorite);
    work.say('蒐藏庫已建立', 'success');
    await readAgainIfOutdated(work);
    return favorite;
  } catch (error) {
    logError('Failed to create favorite:', error);
    work.say(failedWords(error, '建立蒐藏庫失敗'), 'error');
    if (mayHaveBeenDone(error)) await loadFavorites(work);
    return null;
  }
}

/** The new name is shown at once. If it is empty, nothing changes. */
export async function renameFavorite(work: AssetWork, id: string, typedName: string): Promise<void> {
  const rowNow = () => work.favorites.getState().favorites.find((favorite) => favorite.id === id);
  /** The rest of the row may change during the request, such as its number of assets. */
  const showName = (shown: string) => {
    const favorite = rowNow();
    if (favorite) work.favorites.getState().replace({ ...favorite, name: shown });
  };
  const name = typedName.trim();
  const before = rowNow();
  if (!before || name === '' || name === before.name) return;

  showName(name);
  try {
    const saved = await saveName(work.http, id, name);
    showName(saved.name);
  } catch (error) {
    logError('Failed to rename favorite:', error);
    work.say(failedWords(error, '重新命名蒐藏庫失敗'), 'error');
    showName(before.name);
    await loadFavorites(work);
    return;
  }
  await readAgainIfOutdated(work);
}

/** Deletes the favourite, but not the assets in it. */
export async function removeFavorite(work: AssetWork, id: string): Promise<void> {
  try {
    await deleteFavorite(work.http, id);
  } catch (error) {
    logError('Failed to delete favorite:', error);
    work.say(failedWords(error, '刪除蒐藏庫失敗'), 'error');
    return;
  }
  work.favorites.getState().drop(id);
  work.say('蒐藏庫已刪除', 'success');

  const { assets, filter, placeIn } = work.assets.getState();
  for (const asset of assets) if (asset.ai_image_favorite_id === id) placeIn(asset.id, null);
  await Promise.all([
    readAgainIfOutdated(work),
    filter === id ? loadAssets(work, { filter: 'all' }) : refreshAssetCounts(work),
  ]);
}

/**
 * If the list was requested before a change, the response lacks the change, so the list is read again. After a failed
 * read too, because a new favourite would look like the only one.
 */
async function readAgainIfOutdated(work: AssetWork): Promise<void> {
  const { isLoading, hasFailed } = work.favorites.getState();
  if (isLoading || hasFailed) await loadFavorites(work);
}
