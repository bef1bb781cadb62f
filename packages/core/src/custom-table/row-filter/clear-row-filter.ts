import type { RowFilter } from './field-filter';
import { isFieldFilterActive, toWire } from './row-filter';
import type { RowState } from './row-state';

/**
 * Whether 「清除篩選」 would change anything. A line that is never left empty counts only when it holds another pick
 * than its default. `kept` is the `switched` part of the shown filter.
 */
export function canClear(filter: RowFilter, kept: RowFilter, view: RowState): boolean {
  if (view !== 'rows') return true;
  const sent = (from: RowFilter, key: string) =>
    JSON.stringify(from[key] ? toWire({ [key]: from[key] }) : null);
  return Object.keys(filter).some(
    (key) => isFieldFilterActive(filter[key]!) && sent(filter, key) !== sent(kept, key),
  );
}

/** 「清除篩選」. Both steps are always taken; tells whether either changed something. */
export function clearRowFilterAndRowState(
  rowFilter: { clear(): boolean },
  pickRowState: (next: RowState) => boolean,
): boolean {
  const cleared = rowFilter.clear();
  const picked = pickRowState('rows');
  return cleared || picked;
}
