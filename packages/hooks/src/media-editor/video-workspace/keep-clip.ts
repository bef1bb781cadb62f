/*
 * Asks the site to keep the asset and marks the clip in its card only after the site has agreed.
 * Either way the person gets one notice, and a refused request is logged rather than thrown to the
 * caller.
 */
import { failedWords } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { logError } from '@velmora/core/http/log-error';
import { keepAsset } from '@velmora/core/media-editor/asset/asset-requests';
import type { Notify } from '../frame/media-editor-notify';
import type { VideoWorkspaceStore } from './video-workspace-store';

/** What `keepClip` needs. */
export interface ClipKeeping {
  http: HttpClient;
  store: VideoWorkspaceStore;
  notify: Notify;
}

/** Makes the asset of a generated clip permanent. */
export async function keepClip(
  { http, store, notify }: ClipKeeping,
  cardId: string,
  clipId: string,
  assetId: string,
): Promise<void> {
  try {
    await keepAsset(http, assetId);
  } catch (error) {
    logError('Failed to make video asset permanent:', error);
    notify(failedWords(error, '永久保存失敗'), 'error');
    return;
  }
  // This must follow the request: after a failure the early return leaves the clip unmarked, so
  // the card never shows as kept what the site did not keep.
  store.getState().markKept(cardId, clipId);
  notify('已永久保存', 'success');
}
