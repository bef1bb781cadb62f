import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';

const clipMakeShape = v.object({
  mode: v.string(),
  model: v.string(),
  prompt: v.string(),
  aspect_ratio: v.string(),
  /** The first frames as data URLs. */
  images: v.array(v.string()),
  last_frame_image: v.nullable(v.string()),
  /** The reference clips as data URLs. Only for modes that support them. */
  reference_videos: v.optional(v.array(v.string())),
  duration: v.optional(v.string()),
  resolution: v.optional(v.string()),
  sound: v.optional(v.boolean()),
  /** The credential that pays for the clip. If missing, it is paid in points. */
  credential_id: v.optional(v.string()),
});
export type ClipMakeRequest = v.InferOutput<typeof clipMakeShape>;

const clipStateShape = v.object({
  /** "completed" or "failed". Any other value means that the clip is still being generated. */
  status: v.string(),
  /** Why it failed. */
  message: v.nullish(v.string(), null),
  clips: v.optional(
    rowsOf(
      v.object({
        id: idAsText,
        url: v.string(),
        thumbnail_url: v.nullish(v.string(), null),
        asset_id: v.nullish(idAsText, null),
      }),
    ),
    [],
  ),
});
export type ClipState = v.InferOutput<typeof clipStateShape>;

export const clipEndpoints = {
  /** Starts generating a clip, which takes minutes. */
  start: endpoint({
    method: 'POST',
    path: '/media-editor/api/videos/generate',
    body: clipMakeShape,
    // The site lists a clip only after somebody has asked for it by the id in this response.
    whenLost: 'unsure',
    isLong: true,
    answer: v.object({ task_id: idAsText }),
  }),
  /** Reads the state of a clip. The site stores a finished clip as an asset only when this is called. */
  read: endpoint({
    method: 'GET',
    path: '/media-editor/api/videos/:id',
    answer: clipStateShape,
  }),
};
