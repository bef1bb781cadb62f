import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { untilAnswered } from '@velmora/core/http/until-answered';
import {
  createFavorite,
  deleteFavorite,
  type Favorite,
  readFavorites,
  updateFavorite,
} from '@velmora/core/media-editor/favorite/favorite-requests';
import { loadAssets, refreshAssetCounts } from '../asset/asset-reads';
import type { AssetWork } from '../asset/asset-work';
import { loadFavorites } from './favorite-reads';

/** 新增蒐藏庫. Returns null when it was refused. */
export async function addFavorite(work: AssetWork, name: string): Promise<Favorite | null> {
  const { append, holdLostCreate, lostCreate } = work.favorites.getState();
  const clientKey = lostCreate?.name === name ? lostCreate.clientKey : crypto.randomUUID();
  try {
    const create = () => createFavorite(work.http, { name, client_key: clientKey });
    const favorite = await untilAnswered(create, { timers: work });
    append(favorite);
    holdLostCreate(null);
    work.say('蒐藏庫已建立', 'success');
    await readAgainIfOutdated(work);
    return favorite;
  } catch (error) {
    console.error('Failed to create favorite:', error);
    holdLostCreate(mayHaveBeenDone(error) ? { name, clientKey } : null);
    work.say('建立蒐藏庫失敗', 'error');
    return null;
  }
}

/** The list shows the new name at once. An empty name is no change. */
export async function renameFavorite(work: AssetWork, id: string, typedName: string): Promise<void> {
  const { favorites, replace } = work.favorites.getState();
  const name = typedName.trim();
  const before = favorites.find((favorite) => favorite.id === id);
  if (!before || name === '' || name === before.name) return;

  replace({ ...before, name });
  const isRenamed = async () =>
    (await readFavorites(work.http)).some((favorite) => favorite.id === id && favorite.name === name);
  try {
    await updateFavorite(work.http, id, { name });
  } catch (error) {
    if (!(await isDoneAfterAll(error, isRenamed))) {
      console.error('Failed to rename favorite:', error);
      work.say('重新命名蒐藏庫失敗', 'error');
      replace(before);
      await loadFavorites(work);
      return;
    }
  }
  await readAgainIfOutdated(work);
}

/** The assets in it stay, outside every favourite. */
export async function removeFavorite(work: AssetWork, id: string): Promise<void> {
  const isGone = async () => (await readFavorites(work.http)).every((favorite) => favorite.id !== id);
  try {
    await deleteFavorite(work.http, id);
  } catch (error) {
    if (!(await isDoneAfterAll(error, isGone))) {
      console.error('Failed to delete favorite:', error);
      work.say('刪除蒐藏庫失敗', 'error');
      return;
    }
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

/** A read that began before a write knows nothing of it. */
async function readAgainIfOutdated(work: AssetWork): Promise<void> {
  if (work.favorites.getState().isLoading) await loadFavorites(work);
}
