import type { RowFilter } from './field-filter';
import { isFieldFilterActive, toWire } from './row-filter';
import type { RowState } from './row-state';

/**
 * Whether 「清除篩選」 would change anything. Lines that return to their default when they are cleared count only if they
 * differ from it. `kept` contains these defaults.
 */
export function canClear(filter: RowFilter, kept: RowFilter, view: RowState): boolean {
  if (view !== 'rows') return true;
  const sent = (from: RowFilter, key: string) =>
    JSON.stringify(from[key] ? toWire({ [key]: from[key] }) : null);
  return Object.keys(filter).some(
    (key) => isFieldFilterActive(filter[key]!) && sent(filter, key) !== sent(kept, key),
  );
}

/** Clears the filter and returns to the normal rows, for 「清除篩選」. Returns whether either of them changed. */
export function clearRowFilterAndRowState(
  rowFilter: { clear(): boolean },
  pickRowState: (next: RowState) => boolean,
): boolean {
  const cleared = rowFilter.clear();
  const picked = pickRowState('rows');
  return cleared || picked;
}
