import type { HttpClient } from '@velmora/core/http/http-client';
import { imageModelsOf, videoModelsOf, videoModesOf } from '@velmora/core/media-editor/media-models';
import { readThemeOptions } from '@velmora/core/media-editor/theme/theme-requests';
import type { Notify } from './media-editor-notify';
import type { MediaEditorStore } from './media-editor-store';

export interface MediaOptionsWork {
  http: HttpClient;
  frame: MediaEditorStore;
  notify: Notify;
}

/** A failed read leaves the lists as they were. */
export async function loadMediaOptions({ http, frame, notify }: MediaOptionsWork): Promise<void> {
  try {
    const options = await readThemeOptions(http);
    frame.getState().takeOptions({
      models: imageModelsOf(options),
      videoModels: videoModelsOf(options),
      videoModes: videoModesOf(options),
    });
  } catch (error) {
    console.error('Failed to load media options:', error);
    notify('載入選項失敗', 'error');
  }
}
