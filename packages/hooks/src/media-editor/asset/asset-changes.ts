import type { HttpClient } from '@velmora/core/http/http-client';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';
import { failureOf } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import {
  deleteAsset,
  keepAsset,
  placeAsset,
  readAsset,
} from '@velmora/core/media-editor/asset/asset-requests';
import { loadFavorites } from '../favorite/favorite-reads';
import { refreshAssetCounts } from './asset-reads';
import type { AssetWork } from './asset-work';

export async function removeAsset(work: AssetWork, id: string): Promise<void> {
  try {
    await deleteFromSite(work.http, id);
  } catch (error) {
    console.error('Failed to delete asset:', error);
    work.say('刪除資源失敗', 'error');
    return;
  }
  work.assets.getState().drop(id);
  work.say('資源已刪除', 'success');
  await refreshAssetCounts(work);
}

/** Null takes the asset out of its favourite. The row stays where it is shown, whatever the filter. */
export async function assignAssetToFavorite(
  work: AssetWork,
  assetId: string,
  favoriteId: string | null,
): Promise<void> {
  try {
    await placeOnSite(work.http, assetId, favoriteId);
  } catch (error) {
    console.error('Failed to assign asset:', error);
    work.say('指派資源失敗', 'error');
    return;
  }
  work.assets.getState().placeIn(assetId, favoriteId);
  await refreshAssetCounts(work);
}

/** The same from a card of the grid, whose filter also shows the counts of the favourites. */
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
    work.assets.getState().replace(await untilAnswered(() => keepAsset(work.http, id), { timers: work }));
  } catch (error) {
    console.error('Failed to make asset permanent:', error);
    work.say('永久保存失敗', 'error');
    return;
  }
  work.say('已永久保存', 'success');
  await refreshAssetCounts(work);
}

/** Rejects unless the asset is gone. */
export async function deleteFromSite(http: HttpClient, id: string): Promise<void> {
  try {
    await deleteAsset(http, id);
  } catch (error) {
    // Another window may have deleted it. While a message or a page still shows it, the site refuses to do so again.
    const isRefused = failureOf(error)?.status === 403;
    const isDone = isRefused ? isGone(http, id) : isDoneAfterAll(error, () => isGone(http, id));
    if (!(await isDone)) throw error;
  }
}

/** Rejects unless the asset is where it was asked to be. */
export async function placeOnSite(http: HttpClient, id: string, favoriteId: string | null): Promise<void> {
  const isThere = async () => (await readAsset(http, id)).ai_image_favorite_id === favoriteId;
  try {
    await placeAsset(http, id, favoriteId);
  } catch (error) {
    if (!(await isDoneAfterAll(error, isThere))) throw error;
  }
}

async function isGone(http: HttpClient, id: string): Promise<boolean> {
  try {
    const { access, is_site_wide } = await readAsset(http, id);
    // A deleted asset can still be read while a message or a page shows it, but it is in nobody's list.
    return !access?.group && !is_site_wide;
  } catch (error) {
    return failureOf(error)?.status === 404;
  }
}
