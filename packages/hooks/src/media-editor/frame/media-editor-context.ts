import type { HttpClient } from '@velmora/core/http/http-client';
import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import type { Press } from '@velmora/core/web/press/at-press';
import { createContext } from 'react';
import type { AssetSelectionStore } from '../asset/asset-selection-store';
import type { AssetStore } from '../asset/asset-store';
import type { FavoriteStore } from '../favorite/favorite-store';
import type { ImageWorkspaceStore } from '../image-workspace/image-workspace-store';
import type { PendingPictures } from '../image-workspace/pending-pictures';
import type { Notify } from './media-editor-notify';
import type { PromptAssistantStore } from '../image-workspace/prompt-assistant-store';
import type { PaymentKeyPickStore } from '../make/payment-key-picks';
import type { ThemeStore } from '../theme/theme-store';
import type { AwaitedClips } from '../video-workspace/awaited-clips';
import type { VideoWorkspaceStore } from '../video-workspace/video-workspace-store';
import type { MediaEditorStore } from './media-editor-store';
import { useRequiredContext } from '../../shared/use-required-context';

/**
 * These stores exist until the page is reloaded, so that pictures and clips are still generated while another app is
 * open.
 */
export interface MediaEditorPageStores {
  http: HttpClient;
  frame: MediaEditorStore;
  /** The assets of the 資源 tab. */
  assets: AssetStore;
  /** The favourites of the 蒐藏庫 tab. */
  favorites: FavoriteStore;
  /** The selection in the 管理 mode of the 資源 tab. */
  selection: AssetSelectionStore;
  pendingPictures: PendingPictures;
  imageCards: ImageWorkspaceStore;
  themes: ThemeStore;
  videoCards: VideoWorkspaceStore;
  awaitedClips: AwaitedClips;
  keyPicks: PaymentKeyPickStore;
  assistant: PromptAssistantStore;
  notify: Notify;
  /** The id of the first image model, or an empty text if no models are known. */
  defaultModelId(): string;
}

/** Opens a picture in another tab. */
export interface TabActions {
  editImageInEditor(imageUrl: string): void;
  /** Pass the `press` that caused the call if something was awaited since. */
  designInWorkspace(imageUrl: string, serverThemeId: string | null, press?: Press): Promise<void>;
}

/**
 * Opens a tab. `act` runs before the tab is drawn, for example to add a card to it. Resolves to false, without running
 * `act`, if the person stays in the current tab because of unsaved work.
 */
export type OpenTab = (tab: MediaEditorTab, act?: () => void) => Promise<boolean>;

/** Contains only values that rarely change, so that the components that use it are rarely drawn again. */
export interface MediaEditorContextValue {
  stores: MediaEditorPageStores;
  openTab: OpenTab;
  tabActions: TabActions;
}

export const MediaEditorContext = createContext<MediaEditorContextValue | null>(null);

export const useMediaEditor = (): MediaEditorContextValue =>
  useRequiredContext(MediaEditorContext, 'MediaEditorContext');

export const useTabActions = (): TabActions => useMediaEditor().tabActions;
