import { type StoreApi, createStore } from 'zustand/vanilla';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { newerCopy } from '@velmora/core/custom-data/row/row-age';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { groupTokenOfRow } from '@velmora/core/custom-table/row-grouping/row-group';
import type { UnsavedRows } from '../unsaved-rows/unsaved-rows';
import { subscribeToGroups } from './drawn-groups';
import {
  createRowBatches,
  rowIn,
  type FirstReadOptions,
  type ReadOutcome,
  type RowBatches,
  type RowBatchesParts,
  type RowBatchesState,
} from './row-batches';
import type { RowGroups } from './row-groups';

/** The rows of a page, either as one list or in Row Groups. */
export interface RowsSource {
  list: Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'>;
  read(options?: Pick<FirstReadOptions, 'quiet' | 'asManyAsNow'>): Promise<ReadOutcome>;
  readNext(): Promise<void>;
  retry(): Promise<void>;
  /** Returns the list that contains the row. */
  listWith(rowId: string): RowBatches | undefined;
  /** Adds a row that was created on this page. */
  created(row: CustomDataRow): void;
  /** Shows a row as it was saved. */
  replace(saved: CustomDataRow): void;
  /** Removes a row that is no longer in the list on the site. */
  remove(rowId: string): void;
  isCounted: RowBatches['isCounted'];
  /** The number of rows is unknown until the next read. */
  forgetCount(): void;
  forget(): void;
}

/** The rows as one list. */
export function createPlainRows(
  parts: Pick<RowBatchesParts, 'read' | 'readFirstAgain' | 'inUse' | 'positionOfCreated'>,
): RowsSource {
  const batches = createRowBatches(parts);
  return {
    list: batches.store,
    read: batches.readFirst,
    readNext: batches.readNext,
    retry: batches.retry,
    listWith: (rowId) => (rowIn(batches, rowId) ? batches : undefined),
    created: batches.addCreated,
    replace: batches.replace,
    remove: batches.remove,
    isCounted: batches.isCounted,
    forgetCount: () => batches.store.setState({ rowCount: null }),
    forget: batches.forget,
  };
}

/** The rows in Row Groups. Each group reads its own further rows. */
export function createGroupedRows(
  groups: RowGroups,
  /** Null if the table no longer has the field. */
  groupField: () => CustomTableField | null,
  unsaved: Pick<UnsavedRows, 'store' | 'shown'>,
): RowsSource {
  const listWith = (rowId: string) => groups.groupWith(rowId)?.batches;
  return {
    list: createListOfGroups(groups),
    read: groups.load,
    async readNext() {},
    async retry() {
      await groups.load();
    },
    listWith,

    created(row) {
      const field = groupField();
      if (field) groups.place(row, groupTokenOfRow(unsaved.shown(row), field));
      void groups.reread();
    },

    replace(saved) {
      const [field, group] = [groupField(), groups.groupWith(saved.id)];
      const before = group && rowIn(group.batches, saved.id);
      group?.batches.replace(saved);
      const token = field && groupTokenOfRow(saved, field);
      // A card that was dragged changes its group at once, even while the others keep their places.
      const { movedTo } = unsaved.store.getState().patches.get(saved.id) ?? {};
      if (before && token && movedTo?.fieldId === field.id) groups.place(newerCopy(before, saved), token);
      if (!before || !token || groupTokenOfRow(before, field) !== token) void groups.reread();
    },

    remove(rowId) {
      listWith(rowId)?.remove(rowId);
      groups.recount();
    },
    isCounted: (row) => groups.store.getState().groups.some(({ batches }) => batches.isCounted(row)),
    forgetCount: () => groups.store.setState({ rowCount: null }),
    forget: groups.forget,
  };
}

/** The rows of all groups as a single list, in the order in which they are shown. */
function createListOfGroups(groups: RowGroups): Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'> {
  const list = createStore<RowBatchesState>(() => listedRowsOf(groups, []));
  subscribeToGroups(groups, () => list.setState(listedRowsOf(groups, list.getState().rows)));
  return list;
}

function listedRowsOf({ store }: RowGroups, held: RowBatchesState['rows']): RowBatchesState {
  const { groups, rowCount, loading } = store.getState();
  const rows = groups.flatMap(({ batches }) => batches.store.getState().rows);
  const isSame = rows.length === held.length && rows.every((row, place) => row === held[place]);
  // Each group reads its further rows itself, so this list has no more to read.
  const tail = loading ? 'waiting' : 'ended';
  return { rows: isSame ? held : rows, rowCount, loadingFirst: loading, tail };
}
