/*
 * Holds the fixed choices that the media editor offers: models for pictures and for clips, their
 * settings, and the ways to make a clip. It is plain data in the shape of the reply of the theme
 * endpoint for options, and the compiler checks it against that shape.
 */
import type { ModelLab } from '@velmora/core/ai-agent/settings/models/model-picks';
import type { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import type { ReplyOf } from '../../kit/serve';

/**
 * Taken from the endpoint, so a change to its reply shows up here as a type error.
 */
type Options = ReplyOf<typeof themeEndpoints.readOptions>['data'];

/** The kind of the keys that can pay for pictures and clips in place of points. */
export const KEY_KIND: ModelLab = 'openrouter';

/**
 * For values that are shown as they are: choices('1K', '2K') gives two entries whose label equals
 * their value. Entries with a label of their own, such as the durations, are written out.
 */
const choices = (...values: string[]) => values.map((value) => ({ label: value, value }));

/**
 * An empty list means that a model offers no such setting: 'practice-loop' has no durations, since
 * the model decides the length. Durations are texts, not numbers. The entries with a
 * credential_kind can be paid for with a person's own key, and the others leave the field out.
 * Only the PNG of 'practice-cutout' takes a background, as JPEG cannot store transparency. In the
 * video modes, max_images and max_videos limit what may be sent along, so 0 for both leaves just
 * the prompt. `satisfies` checks all this without widening the constant to Options.
 */
export const MEDIA_OPTIONS = {
  models: [
    {
      value: 'practice-draw',
      label: '練習・繪圖',
      description: '什麼都畫，也最省點數',
      max_images: 4,
      aspect_ratios: choices('1:1', '4:3', '3:4', '16:9', '9:16'),
      qualities: choices('1K', '2K'),
      output_formats: [
        { label: 'JPEG', value: 'jpeg', takes_background: false },
        { label: 'PNG', value: 'png', takes_background: false },
      ],
      backgrounds: [],
      takes_openai_quality: false,
    },
    {
      value: 'practice-cutout',
      label: '練習・去背',
      description: '背景可以透明，也能用自己的金鑰付費',
      max_images: 10,
      aspect_ratios: choices('1:1', '3:2', '2:3'),
      qualities: [],
      output_formats: [
        { label: 'PNG', value: 'png', takes_background: true },
        { label: 'JPEG', value: 'jpeg', takes_background: false },
      ],
      backgrounds: [
        { label: '自動', value: 'auto' },
        { label: '透明', value: 'transparent' },
        { label: '不透明', value: 'opaque' },
      ],
      takes_openai_quality: true,
      credential_kind: KEY_KIND,
    },
  ],
  openai_qualities: [
    { label: '低', value: 'low' },
    { label: '中', value: 'medium' },
    { label: '高', value: 'high' },
  ],
  // No two of these offer the same settings.
  video_models: [
    {
      value: 'practice-film',
      label: '練習・影片',
      description: '可以指定最後一格，也有聲音',
      supports_last_frame: true,
      aspect_ratios: choices('16:9', '9:16'),
      durations: [
        { label: '5 秒', value: '5' },
        { label: '10 秒', value: '10' },
      ],
      resolutions: choices('720p', '1080p'),
      takes_sound: true,
    },
    {
      value: 'practice-post',
      label: '練習・貼文',
      description: '給手機看的短片',
      supports_last_frame: false,
      aspect_ratios: choices('1:1', '9:16'),
      durations: [{ label: '5 秒', value: '5' }],
      resolutions: [],
      takes_sound: false,
    },
    {
      value: 'practice-loop',
      label: '練習・循環',
      description: '長度由模型決定，能用自己的金鑰付費',
      supports_last_frame: false,
      aspect_ratios: choices('16:9', '1:1'),
      durations: [],
      resolutions: choices('720p'),
      takes_sound: false,
      credential_kind: KEY_KIND,
    },
  ],
  video_modes: [
    {
      value: 'text-to-video',
      label: '文字生成影片',
      description: '只用提示詞',
      max_images: 0,
      max_videos: 0,
    },
    {
      value: 'image-to-video',
      label: '圖片生成影片',
      description: '從一張圖片開始',
      max_images: 1,
      max_videos: 0,
    },
    {
      value: 'reference-to-video',
      label: '參考影片生成',
      description: '照著參考的圖片和影片',
      max_images: 3,
      max_videos: 1,
    },
  ],
} satisfies Options;
