import type { KeptRowFilters } from './kept-row-filters';
import type { RowFilterBasis } from './row-filter-basis';
import { rowFilterOf } from './shown-row-filter';

/** Compared between two draws of the page, to find out whether a save of the view changed its Row Filter. */
export interface RowFilterMark {
  key: string | null;
  /** Null once the person set the filter, which the defaults no longer touch. */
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

/** Whether the rows must be read again because the view's defaults changed, with no step of the person's. */
export function defaultsMovedTheWire(before: RowFilterMark, after: RowFilterMark): boolean {
  if (after.key === null || after.key !== before.key || after.wire === before.wire) return false;
  const startMoved = before.start !== null && after.start !== null && before.start !== after.start;
  return startMoved || before.switched !== after.switched;
}
