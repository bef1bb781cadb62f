import { isPlainRecord } from '../../value/is-plain-record';
import type { RowFilter } from './field-filter';
import type { RowFilterBasis } from './row-filter-basis';
import { rowFilterOf } from './shown-row-filter';

/**
 * What a page keeps on the device: for each view's id its Row Filter, as the person last set it. An empty one was
 * emptied by the person; without an entry the view's defaults apply.
 */
export type KeptRowFilters = Record<string, unknown>;

export const readKeptRowFilters = (raw: unknown): KeptRowFilters => (isPlainRecord(raw) ? { ...raw } : {});

/**
 * The map to keep after a change of one view's entry. Other windows write to the same place, so three copies meet:
 * `held` is this window's, `fresh` what the device holds now, and `seen` what this window last read there or wrote.
 * Where `fresh` differs from `seen` another window has changed or removed an entry, and its word counts.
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

  // On a view that starts with nothing, an emptied filter means no more than none.
  const meansNothing = Object.keys(entry).length === 0 && Object.keys(start).length === 0;
  if (meansNothing) delete kept[key];
  else kept[key] = entry;
  return kept;
}

/**
 * The map to keep once reading an entry dropped a part of it, else null. A filter that was never set stays so: its
 * defaults are written with the person's first change.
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
