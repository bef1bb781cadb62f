import * as v from 'valibot';
import { endpoint, idAsText } from '../../http/endpoint';

const imageMakeShape = v.object({
  prompt: v.string(),
  /** The prompt of the theme. */
  style_prompt: v.string(),
  model: v.string(),
  aspect_ratio: v.string(),
  quality: v.string(),
  openai_quality: v.string(),
  output_format: v.string(),
  background: v.string(),
  /** The pictures of the theme that are not saved yet, as data URLs. */
  style_images: v.array(v.string()),
  subject_images: v.array(v.string()),
  count: v.number(),
  /** The new assets are linked to this theme. */
  theme_id: v.optional(v.string()),
  /** The credential that pays for the pictures. If missing, they are paid in points. */
  credential_id: v.optional(v.string()),
});
export type ImageMakeRequest = v.InferOutput<typeof imageMakeShape>;

export const makeImagesEndpoint = endpoint({
  method: 'POST',
  path: '/media-editor/api/images/generate',
  body: imageMakeShape,
  whenLost: 'unsure',
  isLong: true,
  answer: v.object({
    data: v.array(v.object({ id: idAsText, url: v.string(), is_permanent: v.optional(v.boolean(), false) })),
  }),
});
