import { wordsWithoutResponse } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { deleteAsset, keepAsset, placeAsset } from '@velmora/core/media-editor/asset/asset-requests';
import { cutText } from '@velmora/core/text/cut-text';
import { loadFavorites } from '../favorite/favorite-reads';
import { refreshAssetCounts } from './asset-reads';
import type { AssetWork } from './asset-work';

const LONGEST_NAME = 30;

/**
 * Returns the words for a failure of `act`. They name the asset if no response came, because the person may have gone on
 * meanwhile.
 */
function failureOfAct(work: AssetWork, id: string, act: string) {
  const asset = work.assets.getState().assets.find((row) => row.id === id);
  const name = cutText(asset?.prompt || asset?.name || '資源', LONGEST_NAME, '…');
  return (error: unknown, refused: string): string => {
    const words = wordsWithoutResponse(error);
    return words === null ? refused : `${act}「${name}」：${words}`;
  };
}

/** Reads the numbers of assets again: those of the fixed filters, and that of each favourite. */
export const readNumbersAgain = (work: AssetWork) =>
  Promise.all([refreshAssetCounts(work), loadFavorites(work)]);

export async function removeAsset(work: AssetWork, id: string): Promise<void> {
  const failure = failureOfAct(work, id, '刪除');
  try {
    await deleteAsset(work.http, id);
  } catch (error) {
    logError('Failed to delete asset:', error);
    work.say(failure(error, '刪除資源失敗'), 'error');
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
  const failure = failureOfAct(work, assetId, '分類');
  try {
    await placeInFavorite(work, assetId, favoriteId);
  } catch (error) {
    logError('Failed to assign asset:', error);
    work.say(failure(error, '指派資源失敗'), 'error');
    await loadFavorites(work);
    return;
  }
  await readNumbersAgain(work);
}

export async function makePermanent(work: AssetWork, id: string): Promise<void> {
  const failure = failureOfAct(work, id, '永久保存');
  try {
    work.assets.getState().replace(await keepAsset(work.http, id));
  } catch (error) {
    logError('Failed to make asset permanent:', error);
    work.say(failure(error, '永久保存失敗'), 'error');
    return;
  }
  work.say('已永久保存', 'success');
  await refreshAssetCounts(work);
}
