import { VIDEO_LOADING_MESSAGES } from '@velmora/core/media-editor/media-editor-constants';
import {
  videoModeById,
  videoModelById,
  type VideoMode,
  type VideoModel,
} from '@velmora/core/media-editor/media-models';
import { shownClipSettings } from '@velmora/core/media-editor/video-workspace/video-card';
import { useMediaEditor } from '../frame/media-editor-context';
import { useMediaOptions } from '../frame/use-frame-state';
import { VIDEO_MAKE_PACE } from '../make/generating-progress';
import { type PaymentKey, usePaymentKey } from '../make/use-payment-key';
import { useMakeWaiting } from '../make/use-make-waiting';
import { makeClip } from './clip-make';
import { useVideoCard } from './use-video-cards';
import { videoCardWithId } from './video-workspace-store';

export interface VideoCardGenerate {
  /**
   * The mode and the model that the card shows. If the site no longer offers the chosen one, this is the first that it
   * offers.
   */
  mode: VideoMode;
  model: VideoModel;
  /** Whether the clip is paid with points or with an API key. */
  keys: PaymentKey;
  generate(): void;
  isGenerating: boolean;
  /** The progress in percent. */
  progress: number;
  /** The line that is shown while the clip is being generated. */
  word: string;
}

export function useVideoCardGenerate(cardId: string): VideoCardGenerate {
  const { videoCards, awaitedClips, frame, keyPicks, http } = useMediaEditor().stores;
  const card = useVideoCard(videoCards, cardId);
  const { videoModels, videoModes } = useMediaOptions(frame);
  const model = videoModelById(videoModels, card?.model ?? '');
  const mode = videoModeById(videoModes, card?.mode ?? '');
  const keys = usePaymentKey(keyPicks, cardId, model);
  const isGenerating = card?.status === 'generating';
  const { progress, word } = useMakeWaiting(VIDEO_MAKE_PACE, VIDEO_LOADING_MESSAGES, isGenerating);

  return {
    mode,
    model,
    keys,
    generate() {
      const held = videoCardWithId(videoCards.getState(), cardId);
      if (!held) return;
      const shown = shownClipSettings(held, model, mode);
      const parts = { http, store: videoCards, awaited: awaitedClips };
      void makeClip(parts, cardId, shown, keys.keyId);
    },
    isGenerating,
    progress,
    word,
  };
}
