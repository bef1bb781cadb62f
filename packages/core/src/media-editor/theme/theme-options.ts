import * as v from 'valibot';
import { lenientOptional, rowsOf } from '../../http/endpoint';

const choice = v.object({ label: v.string(), value: v.string() });
/** An option of a select. Its value is stored in the card and sent to the site. */
export type MediaChoice = v.InferOutput<typeof choice>;

const choices = v.fallback(rowsOf(choice), []);
const count = v.fallback(v.number(), 0);
const yesOrNo = v.fallback(v.boolean(), false);
const words = v.fallback(v.string(), '');

const imageModelRow = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  /** The highest number of reference pictures. */
  max_images: count,
  aspect_ratios: choices,
  qualities: choices,
  output_formats: v.fallback(rowsOf(v.object({ ...choice.entries, takes_background: yesOrNo })), []),
  backgrounds: choices,
  takes_openai_quality: yesOrNo,
  /** The type of credential that can be used for paying instead of points. */
  credential_kind: lenientOptional(v.nullable(v.string())),
});

const videoModelRow = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  supports_last_frame: yesOrNo,
  aspect_ratios: choices,
  durations: choices,
  resolutions: choices,
  takes_sound: yesOrNo,
  credential_kind: lenientOptional(v.nullable(v.string())),
});

const videoModeRow = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  max_images: count,
  max_videos: count,
});

/** All options for generating pictures and clips. They come from the site, and the program has no lists of its own. */
export const mediaOptions = v.object({
  models: rowsOf(imageModelRow),
  /** The same for every image model that supports them. */
  openai_qualities: choices,
  video_models: rowsOf(videoModelRow),
  video_modes: rowsOf(videoModeRow),
});
export type MediaOptions = v.InferOutput<typeof mediaOptions>;
