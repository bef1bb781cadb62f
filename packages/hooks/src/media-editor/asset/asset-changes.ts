import { failedWords } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { deleteAsset, keepAsset, placeAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { loadFavorites } from '../favorite/favorite-reads';
import { refreshAssetCounts } from './asset-reads';
import type { AssetWork } from './asset-work';

export async function removeAsset(work: AssetWork, id: string): Promise<void> {
  try {
    await deleteAsset(work.http, id);
  } catch (error) {
    logError('Failed to delete asset:', error);
    work.say(failedWords(error, '刪除資源失敗'), 'error');
    return;
  }
  work.assets.getState().drop(id);
  work.say('資源已刪除', 'success');
  await refreshAssetCounts(work);
}

/**
 * With null, the asset is removed from its favourite. Its row stays visible even if it no longer matches the filter.
 */
export async function assignAssetToFavorite(
  work: AssetWork,
  assetId: string,
  favoriteId: string | null,
): Promise<void> {
  try {
    await placeAsset(work.http, assetId, favoriteId);
  } catch (error) {
    logError('Failed to assign asset:', error);
    work.say(failedWords(error, '指派資源失敗'), 'error');
    return;
  }
  work.assets.getState().placeIn(assetId, favoriteId);
  await refreshAssetCounts(work);
}

/**
 * Like `assignAssetToFavorite`, for a card of the grid. Also reads the favourites again, because the filter above the
 * grid shows the number of assets in each.
 */
export async function placeAssetInFavorite(
  work: AssetWork,
  assetId: string,
  favoriteId: string | null,
): Promise<void> {
  await assignAssetToFavorite(work, assetId, favoriteId);
  await loadFavorites(work);
}

export async function makePermanent(work: AssetWork, id: string): Promise<void> {
  try {
    work.assets.getState().replace(await keepAsset(work.http, id));
  } catch (error) {
    logError('Failed to make asset permanent:', error);
    work.say(failedWords(error, '永久保存失敗'), 'error');
    return;
  }
  work.say('已永久保存', 'success');
  await refreshAssetCounts(work);
}
