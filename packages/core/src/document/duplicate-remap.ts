import { isPlainRecord } from '../value/is-plain-record';
import type { PageSettings } from './tree/page-settings';

/** The links and addresses that must be replaced once in the body of a newly copied page. */
export interface DuplicateRemap {
  /** For each copied page, the id of its copy. */
  pages: Record<string, string>;
  /** For each picture and file of the original, the address of the copy. */
  media: Record<string, string>;
}

export function duplicateRemapOf(value: unknown): DuplicateRemap | null {
  if (!isPlainRecord(value)) return null;
  const pages = stringMapOf(value.pages);
  const media = stringMapOf(value.media);
  return pages && media ? { pages, media } : null;
}

/** The site chooses under which key of a new copy's `settings` it stores the remap, so it is found by its shape. */
export function duplicateRemapIn(settings: PageSettings | null): DuplicateRemap | null {
  for (const value of Object.values(settings ?? {})) {
    const remap = duplicateRemapOf(value);
    if (remap) return remap;
  }
  return null;
}

function stringMapOf(value: unknown): Record<string, string> | null {
  if (!isPlainRecord(value)) return null;
  const entries = Object.entries(value);
  return entries.every((entry): entry is [string, string] => typeof entry[1] === 'string')
    ? Object.fromEntries(entries)
    : null;
}
