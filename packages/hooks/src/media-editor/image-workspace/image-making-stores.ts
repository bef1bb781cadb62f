import type { HttpClient } from '@velmora/core/http/http-client';
import { defaultModelId } from '@velmora/core/media-editor/media-models';
import type { Notify } from '../frame/media-editor-notify';
import type { MediaEditorStore } from '../frame/media-editor-store';
import { createPaymentKeyPicks } from '../make/payment-key-picks';
import { createThemeStore } from '../theme/theme-store';
import { createImageWorkspaceStore } from './image-workspace-store';
import { createPendingPictures } from './pending-pictures';
import { createPromptAssistantStore } from './prompt-assistant-store';

export interface ImageMakingParts {
  http: HttpClient;
  frame: MediaEditorStore;
  notify: Notify;
}

/** Creates the connected stores of 圖像工作台 and 圖像主題, which also report the numbers beside their tabs. */
export function createImageMakingStores({ http, frame, notify }: ImageMakingParts) {
  const firstModelId = () => defaultModelId(frame.getState().options.models);
  const pendingPictures = createPendingPictures({ notify });
  const imageCards = createImageWorkspaceStore({
    defaultModelId: firstModelId,
    setCount: (count) => frame.getState().setCount('image', count),
    pending: pendingPictures,
  });
  const themes = createThemeStore({
    http,
    notify,
    defaultModelId: firstModelId,
    setCount: (count) => frame.getState().setCount('theme', count),
    pending: pendingPictures,
    cardsUsingTheme: (id) =>
      imageCards.getState().workspaces.filter(({ styleThemeId }) => styleThemeId === id).length,
    // Adds the first card when the list of themes was read, even if that failed, so that the tab is not empty.
    onListRead: () => imageCards.getState().initializeWorkspaces(),
  });
  const assistant = createPromptAssistantStore({
    http,
    writePrompt: (cardId, localPrompt) => imageCards.getState().updateWorkspace(cardId, { localPrompt }),
  });
  return {
    defaultModelId: firstModelId,
    pendingPictures,
    imageCards,
    themes,
    keyPicks: createPaymentKeyPicks(),
    assistant,
  };
}
