import type { HttpClient } from '@velmora/core/http/http-client';
import type { TabCountKey } from '@velmora/core/media-editor/media-editor-tabs';
import type { Toast } from '@velmora/core/workspace/toast';
import { createAssetSelectionStore } from '../asset/asset-selection-store';
import { createAssetStore } from '../asset/asset-store';
import { createFavoriteStore } from '../favorite/favorite-store';
import { createImageMakingStores } from '../image-workspace/image-making-stores';
import { createAwaitedClips } from '../video-workspace/awaited-clips';
import { fetchUnfinishedClips } from '../video-workspace/fetch-unfinished-clips';
import { createVideoWorkspaceStore } from '../video-workspace/video-workspace-store';
import type { MediaEditorPageStores } from './media-editor-context';
import { notifyThrough } from './media-editor-notify';
import { createMediaEditorStore } from './media-editor-store';

/** Shows messages in the shell. Null outside the shell. */
export type ToastService = { show(toast: Toast): () => void } | null;

export interface PageStoresParts {
  http: HttpClient;
  toast: ToastService;
  personId: string;
  /** Whether the lists of assets and favourites include other files than pictures and clips. */
  withFiles?: boolean;
}

/** Creates the stores of all tabs and connects them. */
function createMediaEditorPageStores({
  http,
  toast,
  personId,
  withFiles = false,
}: PageStoresParts): MediaEditorPageStores {
  const frame = createMediaEditorStore();
  const notify = notifyThrough(toast);
  const counting = (key: TabCountKey) => (count: number) => frame.getState().setCount(key, count);
  const assets = createAssetStore({ setCount: counting('asset'), withFiles });
  const awaitedClips = createAwaitedClips(personId);
  void fetchUnfinishedClips({ http, notify, awaited: awaitedClips });

  return {
    http,
    frame,
    assets,
    favorites: createFavoriteStore({ setCount: counting('collection'), withFiles }),
    selection: createAssetSelectionStore(),
    videoCards: createVideoWorkspaceStore({ setCount: counting('video') }),
    awaitedClips,
    notify,
    ...createImageMakingStores({ http, frame, notify }),
  };
}

export interface MediaEditorPageHolder {
  /** Returns the existing stores, or creates them. Throws if they were created for another client or toast service. */
  storesFor(parts: Pick<PageStoresParts, 'http' | 'toast' | 'personId'>): MediaEditorPageStores;
  held(): MediaEditorPageStores | null;
  /** Only needed where another person can sign in without reloading the page. */
  forget(): void;
}

/** Keeps the stores between two visits of the media editor. */
export function createMediaEditorPageHolder({
  withFiles,
}: Pick<PageStoresParts, 'withFiles'> = {}): MediaEditorPageHolder {
  let existing: { stores: MediaEditorPageStores; toast: ToastService } | null = null;
  const refuse = (what: string) => {
    throw new Error(
      `mediaEditorPageStores() already holds the stores of another ${what}; call forgetMediaEditorPageStores() first.`,
    );
  };

  return {
    storesFor({ http, toast, personId }) {
      if (existing && existing.stores.http !== http) refuse('HttpClient');
      if (existing && existing.toast !== toast) refuse('toast service');
      existing ??= { stores: createMediaEditorPageStores({ http, toast, personId, withFiles }), toast };
      return existing.stores;
    },
    held: () => existing?.stores ?? null,
    forget() {
      existing?.stores.themes.getState().stopSaving();
      existing = null;
    },
  };
}
