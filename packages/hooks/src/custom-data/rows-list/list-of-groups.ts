import { createStore, type StoreApi } from 'zustand/vanilla';
import { subscribeToGroups } from './drawn-groups';
import type { RowBatchesState } from './row-batches';
import type { RowGroups } from './row-groups';

/** The rows of all groups as a single list, in the order in which they are shown. */
export function createListOfGroups(
  groups: RowGroups,
): Pick<StoreApi<RowBatchesState>, 'getState' | 'subscribe'> {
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
