import { unansweredLine } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { deleteAsset, keepAsset, placeAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { cutText } from '@velmora/core/text/cut-text';
import { loadFavorites } from '../favorite/favorite-reads';
import { refreshAssetCounts } from './asset-reads';
import type { AssetWork } from './asset-work';

const LONGEST_NAME = 30;

/** For a message. Must be called before the request, because the list may change meanwhile. */
function nameOf(work: AssetWork, id: string): string {
  const asset = work.assets.getState().assets.find((row) => row.id === id);
  return cutText(asset?.prompt || asset?.name || '資源', LONGEST_NAME, '…');
}

/** Reads the numbers of assets again: those of the fixed filters, and that of each favourite. */
export const readNumbersAgain = (work: AssetWork) =>
  Promise.all([refreshAssetCounts(work), loadFavorites(work)]);

export async function removeAsset(work: AssetWork, id: string): Promise<void> {
  const name = nameOf(work, id);
  try {
    await deleteAsset(work.http, id);
  } catch (error) {
    logError('Failed to delete asset:', error);
    work.say(unansweredLine(error, `刪除「${name}」`) ?? '刪除資源失敗', 'error');
    return;
  }
  work.assets.getState().drop(id);
  work.say('資源已刪除', 'success');
  await readNumbersAgain(work);
}

/** With null, the asset is removed from its favourite. */
export async function placeInFavorite(
  work: AssetWork,
  assetId: string,
  favoriteId: string | null,
): Promise<void> {
  const placed = await placeAsset(work.http, assetId, favoriteId);
  const { replace, placeIn } = work.assets.getState();
  // The permissions of the favourite also apply to the asset, which may then be listed in another group.
  if (placed) replace(placed);
  else placeIn(assetId, favoriteId);
}

/** The 蒐藏庫 menu of a card. The row stays visible even if it no longer matches the filter. */
export async function placeAssetInFavorite(
  work: AssetWork,
  assetId: string,
  favoriteId: string | null,
): Promise<void> {
  const name = nameOf(work, assetId);
  try {
    await placeInFavorite(work, assetId, favoriteId);
  } catch (error) {
    logError('Failed to assign asset:', error);
    work.say(unansweredLine(error, `分類「${name}」`) ?? '指派資源失敗', 'error');
    await loadFavorites(work);
    return;
  }
  await readNumbersAgain(work);
}

export async function makePermanent(work: AssetWork, id: string): Promise<void> {
  const name = nameOf(work, id);
  try {
    work.assets.getState().replace(await keepAsset(work.http, id));
  } catch (error) {
    logError('Failed to make asset permanent:', error);
    work.say(unansweredLine(error, `永久保存「${name}」`) ?? '永久保存失敗', 'error');
    return;
  }
  work.say('已永久保存', 'success');
  await refreshAssetCounts(work);
}
