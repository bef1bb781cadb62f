import { isPlainRecord } from '../../value/is-plain-record';
import type { RowFilter } from './field-filter';
import type { RowFilterBasis } from './row-filter-basis';
import { rowFilterOf } from './shown-row-filter';

/**
 * The filters in the device's local storage, by view id. An empty entry means that the person removed all filters.
 * Without an entry, the default filters of the view apply.
 */
export type KeptRowFilters = Record<string, unknown>;

export const readKeptRowFilters = (raw: unknown): KeptRowFilters => (isPlainRecord(raw) ? { ...raw } : {});

/**
 * The filters to store after one view's entry was changed. Other windows write to the same storage: `held` are the
 * filters of this window, `fresh` is the current content of the storage, and `seen` is what this window last read or
 * wrote there. Where `fresh` differs from `seen`, another window has made a change, which is kept.
 */
export function keptRowFiltersWith(
  held: KeptRowFilters,
  fresh: KeptRowFilters,
  key: string,
  entry: RowFilter,
  start: RowFilter,
  seen: KeptRowFilters = {},
): KeptRowFilters {
  const kept: KeptRowFilters = {};
  for (const view of new Set([...Object.keys(held), ...Object.keys(fresh)])) {
    const changedElsewhere = JSON.stringify(fresh[view]) !== JSON.stringify(seen[view]);
    const value = (changedElsewhere ? fresh : held)[view];
    if (value !== undefined) kept[view] = value;
  }

  // For a view without default filters, an empty filter need not be stored.
  const meansNothing = Object.keys(entry).length === 0 && Object.keys(start).length === 0;
  if (meansNothing) delete kept[key];
  else kept[key] = entry;
  return kept;
}

/**
 * The filters to store if the table no longer supports a part of the view's filter, which is then dropped. Null if
 * nothing was dropped, or if the person has never set a filter.
 */
export function writeBackOf(
  kept: KeptRowFilters,
  basis: RowFilterBasis,
  storedNow: () => KeptRowFilters = () => ({}),
  seen?: KeptRowFilters,
): KeptRowFilters | null {
  const { isSet, own, start } = rowFilterOf(kept, basis);
  if (!isSet || basis.key === null || JSON.stringify(kept[basis.key]) === JSON.stringify(own)) return null;
  return keptRowFiltersWith(kept, storedNow(), basis.key, own, start, seen);
}
