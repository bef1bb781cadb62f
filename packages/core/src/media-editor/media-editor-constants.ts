import type { ImageModel, VideoMode, VideoModel } from './media-models';

/** The 生成精細度 of a card on which nobody has picked another one. */
export const DEFAULT_OPENAI_QUALITY = 'medium';
/** Every image model supports this format. */
export const DEFAULT_OUTPUT_FORMAT = 'jpeg';
/** Lets the model choose the background. */
export const DEFAULT_BACKGROUND = 'auto';
export const DEFAULT_ASPECT_RATIO = '1:1';
export const DEFAULT_QUALITY = '1K';
export const DEFAULT_VIDEO_MODE = 'text-to-video';
export const DEFAULT_VIDEO_ASPECT_RATIO = '16:9';

const LOADING_LABEL = '載入中...';

/** A placeholder until the lists of models are loaded from the site. */
export const LOADING_MODEL: ImageModel = {
  id: '',
  label: LOADING_LABEL,
  description: '',
  maxImages: 0,
  aspectRatios: [],
  qualities: [],
  outputFormats: [],
  backgrounds: [],
  openAiQualities: [],
  credentialKind: null,
};

export const LOADING_VIDEO_MODEL: VideoModel = {
  id: '',
  label: LOADING_LABEL,
  description: '',
  supportsLastFrame: false,
  aspectRatios: [],
  durations: [],
  resolutions: [],
  takesSound: false,
  credentialKind: null,
};

export const LOADING_VIDEO_MODE: VideoMode = {
  id: DEFAULT_VIDEO_MODE,
  label: LOADING_LABEL,
  description: '',
  maxImages: 0,
  maxVideos: 0,
};

/** Generating a clip takes minutes, so its card shows these one after the other. */
export const VIDEO_LOADING_MESSAGES = [
  '小幫手正在導演一部微電影...',
  '正在捕捉時間的流動...',
  '畫面正在慢慢活過來...',
  '正在為靜態注入生命...',
  '魔法導演正在喊 Action...',
  '正在編織動態的夢境...',
  '小幫手正在剪輯精彩片段...',
  '正在調整每一幀的節奏...',
  '影像精靈正在施展動態魔法...',
  '正在讓照片開始跳舞...',
] as const;
