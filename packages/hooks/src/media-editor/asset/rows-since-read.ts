import type { Asset } from '@velmora/core/media-editor/asset/asset';

/**
 * The changes since the newest read of the first page began, and all deletions of the visit. A response may lack them:
 * it may list a deleted asset, or miss a new one.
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
    /** Applies the changes to the rows of the response. */
    broughtUpToDate(rows: readonly Asset[]): Asset[] {
      return rows
        .filter(({ id }) => !deleted.has(id))
        .map((row) => added.get(row.id) ?? changed.get(row.id) ?? row);
    },
    /** The new rows that are missing in the response. */
    missingIn: (rows: readonly Asset[]): Asset[] =>
      [...added.values()].reverse().filter(({ id }) => !rows.some((row) => row.id === id)),
  };
}
