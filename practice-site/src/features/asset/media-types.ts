import { AI_READABLE_FILES } from '@velmora/core/conversation/send-box/ai-readable-files';
import type { AssetKind } from '@velmora/core/media-editor/asset/asset';
import { getMimeType } from 'hono/utils/mime';

/** How each type begins, with one character for each byte. */
const SIGNATURES: [type: string, start: RegExp][] = [
  ['image/png', /^\x89PNG\r\n/],
  ['image/jpeg', /^\xff\xd8\xff/],
  ['image/gif', /^GIF8[79]a/],
  ['image/webp', /^RIFF.{4}WEBP/s],
  ['image/bmp', /^BM.{4}[^ -~]{4}/s],
  ['image/avif', /^.{4}ftypavi[fs]/s],
  // Some drawing programs declare entities before it: `<!DOCTYPE svg [<!ENTITY a "b">]>`.
  ['image/svg+xml', /^(?:\xef\xbb\xbf)?(?:\s|<!--(?:(?!-->).)*-->|<[?!](?!--)[^>]*>|\]>)*<svg[\s>]/s],
  ['video/quicktime', /^.{4}ftypqt/s],
  ['video/mp4', /^.{4}ftyp(?:iso|mp4|avc|M4V)/s],
  ['video/webm', /^.E\xdf\xa3/s],
  ['application/pdf', /^%PDF-/],
  ['application/postscript', /^%!PS/],
];

/** Determines the type from the bytes alone, because any file can have the name of a picture. */
export function sniffedType(bytes: Buffer): string | null {
  const head = bytes.toString('latin1', 0, 4096);
  return SIGNATURES.find(([, start]) => start.test(head))?.[0] ?? null;
}

export function kindOfType(type: string | null): AssetKind {
  if (type?.startsWith('image/')) return 'image';
  return type?.startsWith('video/') ? 'video' : 'file';
}

/** Determines the type from the name, for a file whose bytes do not show it. */
export function fileTypeOf(name: string): string {
  const lowered = name.toLowerCase();
  const known = AI_READABLE_FILES.find(({ extension }) => lowered.endsWith(extension))?.types[0];
  return known ?? getMimeType(lowered)?.split(';')[0] ?? 'application/octet-stream';
}
