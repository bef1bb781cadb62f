import type { KeptRowFilters } from './kept-row-filters';
import type { RowFilterBasis } from './row-filter-basis';
import { rowFilterOf } from './shown-row-filter';

/** A summary of a view's filter. Comparing two of them shows whether saving the view has changed its filter. */
export interface RowFilterMark {
  key: string | null;
  /** The default filters. Null if the person has set a filter, because the defaults then do not apply. */
  start: string | null;
  switched: string;
  wire: string;
}

export function rowFilterMarkOf(kept: KeptRowFilters, basis: RowFilterBasis): RowFilterMark {
  const { isSet, own, switched, wire } = rowFilterOf(kept, basis);
  const key = basis.table && basis.key;
  return {
    key,
    start: isSet || key === null ? null : JSON.stringify(own),
    switched: JSON.stringify(switched),
    wire: JSON.stringify(wire),
  };
}

/** Whether the rows must be read again because the default filters of the view have changed. */
export function defaultFiltersChanged(before: RowFilterMark, after: RowFilterMark): boolean {
  if (after.key === null || after.key !== before.key || after.wire === before.wire) return false;
  const startMoved = before.start !== null && after.start !== null && before.start !== after.start;
  return startMoved || before.switched !== after.switched;
}
