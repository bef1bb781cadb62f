import { isPlainRecord } from '../value/is-plain-record';

/** The key under which the `settings` of a fresh copy carry its remap. */
export const REMAP_SETTING = 'duplicate_remap';

/** What a fresh copy of a page must re-point, once, in its body. */
export interface DuplicateRemap {
  /** From the id of a page in the copied subtree to the id of its copy. */
  pages: Record<string, string>;
  /** From the address of a picture or file to the address of the copy's own. */
  media: Record<string, string>;
}

export function duplicateRemapOf(value: unknown): DuplicateRemap | null {
  if (!isPlainRecord(value)) return null;
  const pages = stringMapOf(value.pages);
  const media = stringMapOf(value.media);
  return pages && media ? { pages, media } : null;
}

export function stringMapOf(value: unknown): Record<string, string> | null {
  if (!isPlainRecord(value)) return null;
  const entries = Object.entries(value);
  return entries.every((entry): entry is [string, string] => typeof entry[1] === 'string')
    ? Object.fromEntries(entries)
    : null;
}
