import { DEFAULT_VIDEO_ASPECT_RATIO, DEFAULT_VIDEO_MODE } from '../media-editor-constants';
import type { VideoMode, VideoModel } from '../media-models';
import { pickedChoice } from '../picked-choice';
import type { ClipMakeRequest } from './clip-endpoints';

/** A clip that a card made. The site keeps it as a temporary asset. */
export interface VideoClip {
  id: string;
  url: string;
  /** The site's still picture of it, if it has one. */
  thumbnailUrl: string | null;
  /** When the card got it, in milliseconds. */
  timestamp: number;
  asset_id: string | null;
  is_permanent: boolean;
}

/** A 影片工作台: what its make is asked for, and the clips of the last make. */
export interface VideoCard {
  /** Made on this page. */
  id: string;
  mode: string;
  /** Empty on a card that was made before the list of models came. */
  model: string;
  localPrompt: string;
  /** The first frames, in the order picked. */
  localImages: readonly File[];
  localLastFrameImage: File | null;
  /** The reference clips. */
  localVideos: readonly File[];
  results: readonly VideoClip[];
  status: 'idle' | 'generating' | 'success' | 'error';
  /** The words below the card's button. */
  error: string | null;
  aspectRatio: string;
  /** Null until one is picked: the model's first one shows. */
  duration: string | null;
  resolution: string | null;
  sound: boolean;
  /** A make whose clip may still come. The same make again goes on waiting for it, and is not paid twice. */
  lostMake: ClipMakeRequest | null;
}

export const newVideoCard = (id: string, model: string): VideoCard => ({
  id,
  mode: DEFAULT_VIDEO_MODE,
  model,
  localPrompt: '',
  localImages: [],
  localLastFrameImage: null,
  localVideos: [],
  results: [],
  status: 'idle',
  error: null,
  aspectRatio: DEFAULT_VIDEO_ASPECT_RATIO,
  duration: null,
  resolution: null,
  sound: false,
  lostMake: null,
});

type ModelSettings = Pick<
  VideoCard,
  'localLastFrameImage' | 'aspectRatio' | 'duration' | 'resolution' | 'sound'
>;

/** What a card keeps when it moves to `model`. */
export function keptFor(model: VideoModel, card: ModelSettings): ModelSettings {
  return {
    localLastFrameImage: model.supportsLastFrame ? card.localLastFrameImage : null,
    aspectRatio: pickedChoice(model.aspectRatios, card.aspectRatio)?.value ?? card.aspectRatio,
    duration: pickedChoice(model.durations, card.duration)?.value ?? null,
    resolution: pickedChoice(model.resolutions, card.resolution)?.value ?? null,
    sound: model.takesSound && card.sound,
  };
}

export const takesLastFrame = (model: VideoModel): boolean => model.supportsLastFrame;

/** What the card shows on screen. A make sends the same. Null where the model offers no choice. */
export interface ShownClipSettings {
  mode: VideoMode;
  model: string;
  aspectRatio: string;
  lastFrameImage: File | null;
  duration: string | null;
  resolution: string | null;
  sound: boolean | null;
}

/** A card may hold a value that its present model does not offer. */
export function shownClipSettings(card: VideoCard, model: VideoModel, mode: VideoMode): ShownClipSettings {
  const { localLastFrameImage: lastFrameImage, sound, ...kept } = keptFor(model, card);
  return { mode, model: model.id, ...kept, lastFrameImage, sound: model.takesSound ? sound : null };
}
