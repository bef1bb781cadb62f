import type { Asset } from '@velmora/core/media-editor/asset/asset';

/**
 * What was written while the first page was being read. That page knows the rows as they were: it may list a deleted one,
 * and lack an upload.
 */
export function createRowsSinceRead() {
  const deleted = new Set<string>();
  let changed = new Map<string, Asset>();
  let added = new Map<string, Asset>();

  return {
    begin() {
      changed = new Map();
      added = new Map();
    },
    add: (asset: Asset) => void added.set(asset.id, asset),
    change: (asset: Asset) => void (added.has(asset.id) ? added : changed).set(asset.id, asset),
    remove(id: string) {
      deleted.add(id);
      added.delete(id);
    },
    /** The rows of a page that was read, as they are now. */
    broughtUpToDate(rows: readonly Asset[]): Asset[] {
      return rows
        .filter(({ id }) => !deleted.has(id))
        .map((row) => added.get(row.id) ?? changed.get(row.id) ?? row);
    },
    /** The new rows that the page lacks. */
    missingIn: (rows: readonly Asset[]): Asset[] =>
      [...added.values()].reverse().filter(({ id }) => !rows.some((row) => row.id === id)),
  };
}
