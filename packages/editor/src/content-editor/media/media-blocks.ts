/*
 * Builds the JSON nodes for uploaded pictures and files, with each address passed through
 * `ownMediaSrc`.
 */
import type { BodyNode } from '@velmora/core/document/body-doc';
import { ownMediaSrc } from '../../paste-media/media-addresses';
import type { PickedEntry, StoredFile } from '../editor-adapter';

function pictureBlock(src: string): BodyNode {
  return { type: 'image', attrs: { src: ownMediaSrc(src) } };
}

export function fileBlock({ url, name, size, mime }: StoredFile): BodyNode {
  // A size of 0 is kept as "0", because `??` replaces only null and undefined.
  return { type: 'fileBlock', attrs: { href: ownMediaSrc(url), name, size: String(size ?? ''), mime } };
}

export function blockOf(entry: PickedEntry): BodyNode | null {
  // Callers skip null, so one failed upload does not stop the other blocks.
  if (entry.kind === 'failed') return null;
  return entry.kind === 'picture' ? pictureBlock(entry.src) : fileBlock(entry.file);
}
