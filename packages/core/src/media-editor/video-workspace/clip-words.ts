import { errorMessage } from '../../http/failure-lines';
import { type VideoMode, videoModeById } from '../media-models';
import type { VideoCard } from './video-card';

export const CLIP_FAILED = '影片生成失敗';
export const CLIP_TOO_SLOW = '影片生成等待過久，請稍後再試';
/** Here the id of the clip is known, so the next press goes on waiting for it. */
export const CLIP_UNSURE = '連線中斷，不確定影片做好了沒有。再按一次會接著等同一部影片。';
export const CLIP_START_UNSURE =
  '連線中斷，不確定影片開始做了沒有。到「用量」可以看有沒有扣點；再按一次會重做，並再扣一次點數。';

/** Shown if the window was closed before the clips were finished, so that their cards no longer exist. */
export const clipsFinishedWords = (count: number) => `${count} 部影片做好了，放在「資源」裡`;

export const clipRefusalWords = (error: unknown): string =>
  errorMessage(error, CLIP_FAILED, CLIP_START_UNSURE);

/** Why the clip cannot be generated yet. Null if everything is filled in. */
export function clipMakeProblem(
  { localPrompt, localImages }: Pick<VideoCard, 'localPrompt' | 'localImages'>,
  { maxImages }: Pick<VideoMode, 'maxImages'>,
): string | null {
  if (maxImages > 0) return localImages.length > 0 ? null : '請先選擇第一幀的圖片';
  return localPrompt.trim() === '' ? '請先輸入提示詞' : null;
}

/** The name of a card in the quick navigation. */
export const modeNameOf = (modes: readonly VideoMode[], mode: string) => videoModeById(modes, mode).label;

/** `index` counts from 0. */
export const clipFileName = (cardId: string, index: number) => `generated-${cardId}-${index + 1}.mp4`;
export const clipThumbnailLabel = (index: number) => `影片 ${index + 1} 的第一個畫面`;
