import type { BulkSelectionBody } from '../bulk-change/bulk-change-endpoint';
import { BULK_MOST_ROWS } from '../bulk-change/bulk-change-endpoint';
import type { RowFilterWire } from '../../custom-table/row-filter/row-filter-wire';
import type { RowState } from '../../custom-table/row-filter/row-state';

/**
 * The selected rows of the grid: either their ids, or all rows that match the filter, loaded or not, with some
 * exceptions. A function that changes nothing returns the same object, so that no row is drawn again.
 */
export type RowSelectionValue =
  | { kind: 'ticked'; ids: ReadonlySet<string> }
  | { kind: 'matching'; except: ReadonlySet<string> };

/** The number of matching rows. Null until it has been read. */
type RowCount = number | null;

export const NO_SELECTION: RowSelectionValue = { kind: 'ticked', ids: new Set() };
export const EVERY_MATCHING_ROW: RowSelectionValue = { kind: 'matching', except: new Set() };

export const rowIsTicked = (selection: RowSelectionValue, id: string): boolean =>
  selection.kind === 'ticked' ? selection.ids.has(id) : !selection.except.has(id);

export function tickRow(selection: RowSelectionValue, id: string, on: boolean): RowSelectionValue {
  return selection.kind === 'ticked'
    ? withIds(selection, withOrWithout(selection.ids, id, on))
    : withExcept(selection, withOrWithout(selection.except, id, !on));
}

/** Selects the rows from the last clicked one to this one. `shownIds` are the visible rows from the top. */
export function tickRange(
  selection: RowSelectionValue,
  shownIds: readonly string[],
  anchor: string | null,
  pressed: string,
  on: boolean,
): RowSelectionValue {
  const ends = [shownIds.indexOf(anchor ?? ''), shownIds.indexOf(pressed)];
  const [first, last] = [Math.min(...ends), Math.max(...ends)];
  const range = first < 0 ? [pressed] : shownIds.slice(first, last + 1);
  return selection.kind === 'ticked'
    ? withIds(selection, withEach(selection.ids, range, on))
    : withExcept(selection, withEach(selection.except, range, !on));
}

/** Removes rows that are no longer in the grid. */
export const forgetRows = (selection: RowSelectionValue, ids: readonly string[]): RowSelectionValue =>
  selection.kind === 'ticked'
    ? withIds(selection, withEach(selection.ids, ids, false))
    : withExcept(selection, withEach(selection.except, ids, false));

/** Leaves out a row that was made after the selection, because the person did not mean to select it. */
export const leaveOutRow = (selection: RowSelectionValue, id: string): RowSelectionValue =>
  selection.kind === 'ticked' ? selection : tickRow(selection, id, false);

/** Null while the number of matching rows is unknown. */
export function selectedCount(selection: RowSelectionValue, rowCount: RowCount): number | null {
  if (selection.kind === 'ticked') return selection.ids.size;
  return rowCount === null ? null : Math.max(0, rowCount - selection.except.size);
}

export const selectionIsEmpty = (selection: RowSelectionValue, rowCount: RowCount): boolean =>
  !selectedCount(selection, rowCount);

export const selectionIsOverLimit = (selection: RowSelectionValue, rowCount: RowCount): boolean =>
  (selectedCount(selection, rowCount) ?? 0) > BULK_MOST_ROWS;

/**
 * If all rows were selected and then deselected one by one, nothing is selected any longer. Otherwise a row that is
 * loaded later would be selected.
 */
export const settledSelection = (selection: RowSelectionValue, rowCount: RowCount): RowSelectionValue =>
  selection.kind === 'matching' && selectedCount(selection, rowCount) === 0 ? NO_SELECTION : selection;

export function selectAllState(selection: RowSelectionValue, rowCount: RowCount): 'all' | 'mixed' | 'empty' {
  if (selectsEveryRow(selection)) return 'all';
  return selectionIsEmpty(selection, rowCount) ? 'empty' : 'mixed';
}

/** Whether the check box in the header of the grid is enabled. */
export const canSelectAll = (rowCount: RowCount): boolean => rowCount !== null && rowCount > 0;

export const withAllToggled = (selection: RowSelectionValue): RowSelectionValue =>
  selectsEveryRow(selection) ? NO_SELECTION : EVERY_MATCHING_ROW;

export interface AskedRows {
  view: RowState;
  filter: RowFilterWire | null;
  search: string;
}

/** The selection for a request. The site finds the same rows as the grid. */
export function selectionBody(selection: RowSelectionValue, asked: AskedRows): BulkSelectionBody {
  if (selection.kind === 'ticked') return { rows: [...selection.ids] };
  const search = asked.search.trim();
  return {
    matching: true,
    view: asked.view,
    ...(asked.filter && { filters: asked.filter.filters }),
    ...(search && { search }),
    except: [...selection.except],
  };
}

/** Returns the same set if nothing changes. */
const withOrWithout = (set: ReadonlySet<string>, id: string, holds: boolean): ReadonlySet<string> =>
  withEach(set, [id], holds);

function withEach(set: ReadonlySet<string>, ids: readonly string[], holds: boolean): ReadonlySet<string> {
  const changed = ids.filter((id) => set.has(id) !== holds);
  if (changed.length === 0) return set;
  const next = new Set(set);
  for (const id of changed) {
    if (holds) next.add(id);
    else next.delete(id);
  }
  return next;
}

const selectsEveryRow = (selection: RowSelectionValue) =>
  selection.kind === 'matching' && selection.except.size === 0;

const withIds = (
  selection: Extract<RowSelectionValue, { kind: 'ticked' }>,
  ids: ReadonlySet<string>,
): RowSelectionValue => (ids === selection.ids ? selection : { kind: 'ticked', ids });

const withExcept = (
  selection: Extract<RowSelectionValue, { kind: 'matching' }>,
  except: ReadonlySet<string>,
): RowSelectionValue => (except === selection.except ? selection : { kind: 'matching', except });
