import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { loadAssets } from '../asset/asset-reads';
import { loadFavorites } from '../favorite/favorite-reads';
import type { MediaEditorPageStores } from './media-editor-context';
import type { Notify } from './media-editor-notify';
import { loadMediaOptions } from './media-options';

/** Reads every list, so that the sidebar's counts are known whichever tab is open. */
export function readOnOpening(
  stores: MediaEditorPageStores,
  notifyWhileShown: Notify,
  isShown?: () => boolean,
): void {
  const { http, frame, themes, videoCards } = stores;
  void loadMediaOptions({ http, frame, notify: notifyWhileShown, isShown }).then((isSiteBack) => {
    if (isSiteBack) readWhatFailed(stores);
  });
  void loadAssetsOfEveryKind(stores);
  void loadFavorites(stores);
  void themes.getState().load();
  videoCards.getState().initialize(frame.getState().options.videoModels);
}

/** Else a card would offer no theme, and no tab its count, until the person asks for them on the tab itself. */
function readWhatFailed(stores: MediaEditorPageStores): void {
  const { assets, favorites, themes } = stores;
  if (assets.getState().failedRead === 'first') void loadAssets(stores);
  if (favorites.getState().hasFailed) void loadFavorites(stores);
  if (themes.getState().hasFailed) void themes.getState().loadAgain();
}

/** 新增圖片 of the image editor narrows the same list to pictures. */
export const loadAssetsOfEveryKind = (stores: MediaEditorPageStores) => loadAssets(stores, { type: null });

/** Whether a move to `tab` reads the 資源 list again. The opening has read it for the first tab. */
export const assetsAgainOnMove = (seenTab: MediaEditorTab | null, tab: MediaEditorTab | null): boolean =>
  tab === 'asset' && seenTab !== null && seenTab !== 'asset';
