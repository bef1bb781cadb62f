import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { imageModelsOf, videoModelsOf, videoModesOf } from '@velmora/core/media-editor/media-models';
import { readThemeOptions } from '@velmora/core/media-editor/theme/theme-requests';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { Notify } from './media-editor-notify';
import type { MediaEditorStore } from './media-editor-store';

export interface MediaOptionsWork {
  http: HttpClient;
  frame: MediaEditorStore;
  notify: Notify;
  /** Whether the media editor is still open. */
  isShown?: () => boolean;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Reads which models and modes the site offers. It waits while the connection is lost. If the site refuses, the old lists
 * stay. If there are none, nothing can be generated, so the read is repeated. Resolves to whether a read succeeded, so
 * that the caller can then repeat other reads that failed in the same gap.
 */
export async function loadMediaOptions({
  http,
  frame,
  notify,
  isShown = () => false,
  timers = systemTimers,
}: MediaOptionsWork): Promise<boolean> {
  for (let failures = 1; ; failures += 1) {
    try {
      const options = await readThemeOptions(http);
      frame.getState().setOptions({
        models: imageModelsOf(options),
        videoModels: videoModelsOf(options),
        videoModes: videoModesOf(options),
      });
      return true;
    } catch (error) {
      if (failures === 1) {
        logError('Failed to load media options:', error);
        notify('載入選項失敗', 'error');
      }
    }
    if (!isShown() || frame.getState().options.models.length > 0) return false;
    await new Promise<void>((resolve) => void timers.after(doublingWaitMs(failures), resolve));
    if (!isShown()) return false;
  }
}
