import { isPlainRecord } from '../value/is-plain-record';

/** The key in a new copy's `settings` under which its `DuplicateRemap` is stored. */
export const REMAP_SETTING = 'duplicate_remap';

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

function stringMapOf(value: unknown): Record<string, string> | null {
  if (!isPlainRecord(value)) return null;
  const entries = Object.entries(value);
  return entries.every((entry): entry is [string, string] => typeof entry[1] === 'string')
    ? Object.fromEntries(entries)
    : null;
}
