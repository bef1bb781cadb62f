import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import { useState, useSyncExternalStore } from 'react';
import type { RowBatchesState } from './row-batches';
import type { GroupEntry, RowGroups } from './row-groups';

export interface DrawnGroup extends Omit<GroupEntry, 'batches'> {
  rows: readonly CustomDataRow[];
  count: number | null;
  tail: BatchTail;
}

/**
 * Returns a function that converts the groups to the form in which components show them. It returns the same array if
 * nothing has changed, and the same object for each unchanged group, so that only changed groups are drawn again.
 */
export function drawnGroupsReader(): (entries: readonly GroupEntry[]) => readonly DrawnGroup[] {
  let drawn: { entry: GroupEntry; state: RowBatchesState; group: DrawnGroup }[] = [];
  let list: readonly DrawnGroup[] = [];
  return (entries) => {
    const next = entries.map((entry, place) => {
      const state = entry.batches.store.getState();
      const last = drawn[place]?.entry === entry ? drawn[place] : drawn.find((each) => each.entry === entry);
      return last?.state === state ? last : { entry, state, group: drawnGroupOf(entry, state) };
    });
    if (next.length !== drawn.length || next.some((each, place) => each !== drawn[place])) {
      drawn = next;
      list = next.map(({ group }) => group);
    }
    return list;
  };
}

/** The groups in the form in which components show them. */
export function useRowGroups(groups: RowGroups): readonly DrawnGroup[] {
  const [read] = useState(drawnGroupsReader);
  const [subscribe] = useState(() => (listener: () => void) => subscribeToGroups(groups, listener));
  return useSyncExternalStore(subscribe, () => read(groups.store.getState().groups));
}

function drawnGroupOf({ key, token, person }: GroupEntry, state: RowBatchesState): DrawnGroup {
  const { rows, rowCount } = state;
  return { key, token, ...(person && { person }), rows, count: rowCount, tail: tailDrawn(state) };
}

/** While a group is read in the background, its button 「載入更多」 stays as it was, because it would flicker. */
function tailDrawn({ tail, rows, rowCount }: RowBatchesState): BatchTail {
  if (tail !== 'waiting' || rows.length === 0) return tail;
  return rows.length < (rowCount ?? 0) ? 'more' : 'ended';
}

/** Calls the listener when the list of groups changes, and when the rows of one of the current groups change. */
export function subscribeToGroups({ store }: RowGroups, listener: () => void): () => void {
  let lists: (() => void)[] = [];
  const stopLists = () => {
    for (const stop of lists) stop();
  };
  const follow = (groups: readonly GroupEntry[]) => {
    stopLists();
    lists = groups.map(({ batches }) => batches.store.subscribe(listener));
  };
  follow(store.getState().groups);
  const stop = store.subscribe(({ groups }, before) => {
    if (groups !== before.groups) follow(groups);
    listener();
  });
  return () => {
    stop();
    stopLists();
  };
}
