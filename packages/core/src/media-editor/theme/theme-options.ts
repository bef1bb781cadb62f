import * as v from 'valibot';
import { orAbsent, rowsOf } from '../../http/endpoint';

const choice = v.object({ label: v.string(), value: v.string() });
/** One entry of a select. The value is what a card holds and what a make sends. */
export type MediaChoice = v.InferOutput<typeof choice>;

const choices = v.fallback(rowsOf(choice), []);
const count = v.fallback(v.number(), 0);
const yesOrNo = v.fallback(v.boolean(), false);
const words = v.fallback(v.string(), '');

const imageModelRow = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  /** How many reference pictures it takes. */
  max_images: count,
  aspect_ratios: choices,
  qualities: choices,
  output_formats: v.fallback(rowsOf(v.object({ ...choice.entries, takes_background: yesOrNo })), []),
  backgrounds: choices,
  takes_openai_quality: yesOrNo,
  /** The kind of credential that can pay for a make in place of points. */
  credential_kind: orAbsent(v.nullable(v.string())),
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
  credential_kind: orAbsent(v.nullable(v.string())),
});

const videoModeRow = v.object({
  value: v.string(),
  label: v.string(),
  description: words,
  max_images: count,
  max_videos: count,
});

/** Everything that a make of a picture or a clip may pick. The program has no lists of its own. */
export const mediaOptions = v.object({
  models: rowsOf(imageModelRow),
  /** Shared by every image model that takes them. */
  openai_qualities: choices,
  video_models: rowsOf(videoModelRow),
  video_modes: rowsOf(videoModeRow),
});
export type MediaOptions = v.InferOutput<typeof mediaOptions>;
