import * as v from 'valibot';
import { lenientOptional, rowsOf } from '../../http/endpoint';

const choiceShape = v.object({ label: v.string(), value: v.string() });
/** An option of a select. Its value is stored in the card and sent to the site. */
export type MediaChoice = v.InferOutput<typeof choiceShape>;

const choicesShape = v.fallback(rowsOf(choiceShape), []);
const count = v.fallback(v.number(), 0);
const yesOrNo = v.fallback(v.boolean(), false);
const words = v.fallback(v.string(), '');

const imageModelRowShape = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  /** The highest number of reference pictures. */
  max_images: count,
  aspect_ratios: choicesShape,
  qualities: choicesShape,
  output_formats: v.fallback(rowsOf(v.object({ ...choiceShape.entries, takes_background: yesOrNo })), []),
  backgrounds: choicesShape,
  takes_openai_quality: yesOrNo,
  /** The type of credential that can be used for paying instead of points. */
  credential_kind: lenientOptional(v.nullable(v.string())),
});

const videoModelRowShape = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  supports_last_frame: yesOrNo,
  aspect_ratios: choicesShape,
  durations: choicesShape,
  resolutions: choicesShape,
  takes_sound: yesOrNo,
  credential_kind: lenientOptional(v.nullable(v.string())),
});

const videoModeRowShape = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  max_images: count,
  max_videos: count,
});

/** All options for generating pictures and clips. They come from the site, and the program has no lists of its own. */
export const mediaOptionsShape = v.object({
  models: rowsOf(imageModelRowShape),
  /** The same for every image model that supports them. */
  openai_qualities: choicesShape,
  video_models: rowsOf(videoModelRowShape),
  video_modes: rowsOf(videoModeRowShape),
});
export type MediaOptions = v.InferOutput<typeof mediaOptionsShape>;
