import type { HttpClient } from '@velmora/core/http/http-client';
import { defaultModelId as firstModelId } from '@velmora/core/media-editor/media-models';
import type { TabCountKey } from '@velmora/core/media-editor/media-editor-tabs';
import type { Toast } from '@velmora/core/workspace/toast';
import { createAssetSelectionStore } from '../asset/asset-selection-store';
import { createAssetStore } from '../asset/asset-store';
import { createFavoriteStore } from '../favorite/favorite-store';
import { createImageWorkspaceStore } from '../image-workspace/image-workspace-store';
import { createPendingPictures } from '../image-workspace/pending-pictures';
import { createPromptAssistantStore } from '../image-workspace/prompt-assistant-store';
import { createMakeTimeKeyPicks } from '../make/make-time-key-picks';
import { createThemeStore } from '../theme/theme-store';
import { createVideoWorkspaceStore } from '../video-workspace/video-workspace-store';
import type { MediaEditorPageStores } from './media-editor-context';
import { notifyThrough } from './media-editor-notify';
import { createMediaEditorStore } from './media-editor-store';

/** Shows the shell's messages. Null outside a shell. */
export type ToastService = { show(toast: Toast): () => void } | null;

export interface PageStoresParts {
  http: HttpClient;
  toast: ToastService;
  /** The lists of assets and favourites hold and count file assets too. */
  withFiles?: boolean;
}

/** Builds the stores of the tabs and links them with each other. */
export function createMediaEditorPageStores({
  http,
  toast,
  withFiles = false,
}: PageStoresParts): MediaEditorPageStores {
  const frame = createMediaEditorStore();
  const notify = notifyThrough(toast);
  const defaultModelId = () => firstModelId(frame.getState().options.models);
  const counting = (key: TabCountKey) => (count: number) => frame.getState().setCount(key, count);

  const pendingPictures = createPendingPictures({ notify });
  const imageCards = createImageWorkspaceStore({
    defaultModelId,
    setCount: counting('image'),
    pending: pendingPictures,
  });
  const themes = createThemeStore({
    http,
    notify,
    defaultModelId,
    setCount: counting('theme'),
    pending: pendingPictures,
    cardsUsingTheme: (themeId) =>
      imageCards.getState().workspaces.filter(({ styleThemeId }) => styleThemeId === themeId).length,
    onListRead: () => imageCards.getState().initializeWorkspaces(),
  });

  return {
    http,
    frame,
    assets: createAssetStore({ setCount: counting('asset'), withFiles }),
    favorites: createFavoriteStore({ setCount: counting('collection'), withFiles }),
    selection: createAssetSelectionStore(),
    themes,
    pendingPictures,
    imageCards,
    videoCards: createVideoWorkspaceStore({ setCount: counting('video') }),
    keyPicks: createMakeTimeKeyPicks(),
    assistant: createPromptAssistantStore({
      http,
      writePrompt: (cardId, localPrompt) => imageCards.getState().updateWorkspace(cardId, { localPrompt }),
    }),
    notify,
    defaultModelId,
  };
}

export interface MediaEditorPageHolder {
  /** The stores that are held, or new ones. Throws for another client or toast service than theirs. */
  storesFor(environment: Pick<PageStoresParts, 'http' | 'toast'>): MediaEditorPageStores;
  held(): MediaEditorPageStores | null;
  /** For a page that outlives a sign-in. */
  forget(): void;
}

/** Keeps the stores between two visits of the media editor. */
export function createMediaEditorPageHolder({
  withFiles,
}: Pick<PageStoresParts, 'withFiles'> = {}): MediaEditorPageHolder {
  let kept: { stores: MediaEditorPageStores; toast: ToastService } | null = null;
  const refuse = (what: string) => {
    throw new Error(
      `mediaEditorPageStores() already holds the stores of another ${what}; call forgetMediaEditorPageStores() first.`,
    );
  };

  return {
    storesFor({ http, toast }) {
      if (kept && kept.stores.http !== http) refuse('HttpClient');
      if (kept && kept.toast !== toast) refuse('toast service');
      kept ??= { stores: createMediaEditorPageStores({ http, toast, withFiles }), toast };
      return kept.stores;
    },
    held: () => kept?.stores ?? null,
    forget() {
      kept?.stores.themes.getState().stopSaving();
      kept = null;
    },
  };
}
