import { createOutsideMediaCopier, type OutsideMediaCopier } from './copy-outside-media';
import { createMediaContext, type MediaOptions } from './media-context';
import { createMediaInsert, type MediaInsert } from './media-insert';

export type MediaUpload = MediaInsert & OutsideMediaCopier;

/**
 * Creates the functions that add files to one editor's body: uploads, and copies of what was pasted from elsewhere.
 */
export function createMediaUpload(options: MediaOptions): MediaUpload {
  const context = createMediaContext(options);
  return { ...createMediaInsert(context), ...createOutsideMediaCopier(context) };
}
