import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { loadAssets } from '../asset/asset-reads';
import { loadFavorites } from '../favorite/favorite-reads';
import type { MediaEditorPageStores } from './media-editor-context';
import type { Notify } from './media-editor-notify';
import { loadMediaOptions } from './media-options';

/** Reads every list, so that the sidebar shows the numbers of all tabs. */
export function readOnOpening(
  stores: MediaEditorPageStores,
  notifyWhileShown: Notify,
  isShown?: () => boolean,
): void {
  const { http, frame, themes, videoCards } = stores;
  void loadMediaOptions({ http, frame, notify: notifyWhileShown, isShown }).then((isRead) => {
    if (isRead) readWhatFailed(stores);
  });
  void loadAssetsOfEveryKind(stores);
  void loadFavorites(stores);
  void themes.getState().load();
  videoCards.getState().initialize(frame.getState().options.videoModels);
}

/**
 * Repeats the reads that failed. Otherwise the cards would offer no themes, and the tabs would show no numbers until
 * the person opens each of them.
 */
function readWhatFailed(stores: MediaEditorPageStores): void {
  const { assets, favorites, themes } = stores;
  if (assets.getState().failedRead === 'first') void loadAssets(stores);
  if (favorites.getState().hasFailed) void loadFavorites(stores);
  if (themes.getState().hasFailed) void themes.getState().loadAgain();
}

/**
 * Reads the list of 資源 without a restriction to one kind, because 新增圖片 in the image editor restricts the same
 * list to pictures.
 */
export const loadAssetsOfEveryKind = (stores: MediaEditorPageStores) => loadAssets(stores, { type: null });

/**
 * Whether to read the list of 資源 again when `tab` is opened. Not needed for the first tab, because the list was read
 * when the media editor was opened.
 */
export const assetsAgainOnMove = (seenTab: MediaEditorTab | null, tab: MediaEditorTab | null): boolean =>
  tab === 'asset' && seenTab !== null && seenTab !== 'asset';
