import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect } from 'react';
import { useLatest } from '../shared/use-latest';
import { useOnChange } from '../shared/use-on-change';
import { useTableChannels } from '../table-view/live/table-channels';
import { useLiveReread, type PageReread } from '../table-view/live/use-live-reread';
import { readQuietly } from '../table-view/read-quietly';
import { watchViewList } from '../table-view/watch-view-list';
import type { CalendarStores } from './calendar-stores';

// The following functions are each called once by the calendar. `onReread` is called when the events were read again.

/** Begins a visit. Returns the function that ends it. */
export function startCalendar(stores: CalendarStores): () => void {
  const { lists, queryClient, tableList, rowState, rowFilter, checkReadKeys, unsaved, rowBox } = stores;
  void readQuietly(lists.ensureLoaded);
  const stops = [
    watchViewList(queryClient, 'calendar', checkReadKeys),
    tableList.subscribe(checkReadKeys),
    rowState.subscribe(checkReadKeys),
    rowFilter.subscribe(checkReadKeys),
    rowBox.start(),
    unsaved.store.subscribe(({ outsideDialogs }, before) => {
      if (outsideDialogs.size === 0 && before.outsideDialogs.size > 0) stores.refreshAll();
    }),
    stores.eventMoves.leave,
  ];
  return () => {
    for (const stop of stops) stop();
    lists.leave();
  };
}

/** Reads the rows without a date when the address was applied, and again whenever other views are shown. */
export function useUndatedFollow({ undated, readKeys }: CalendarStores, settling: boolean): void {
  useEffect(() => {
    if (settling) return;
    void undated.reload();
    return readKeys.subscribe(() => void undated.reload());
  }, [undated, readKeys, settling]);
}

/** Updates the page after changed permissions and imports. `tableIds` are the tables of all views in the list. */
export function useCalendarTableChannels(
  stores: CalendarStores,
  socket: Pick<CollabSocket, 'join' | 'leave'> | null,
  tableIds: readonly string[],
  live: PageReread,
): void {
  useTableChannels(tableIds, socket, {
    onRejoined: live.listsChanged,
    // Only counted here. The imported rows are read when the change mark of the table changes.
    onImportFinished: () => stores.importCount.setState(({ count }) => ({ count: count + 1 })),
    onPermissionsChanged: live.accessChanged,
  });
}

/** Reads again what others have changed, without scrolling. `tableIds` are the tables of the shown views. */
export function useCalendarLiveReread(
  stores: CalendarStores,
  source: TableChangeMarkSource | null,
  tableIds: readonly string[],
  onReread: () => void,
): PageReread {
  const latest = useLatest(onReread);
  const steps = {
    openBoxes: stores.openBoxes,
    lists: stores.lists,
    inUse: stores.inUse,
    readLists: stores.rereadLists,
    readRows() {
      const { reads, undated, inUse } = stores;
      // What others have changed is read when the person has gone on, so that no event moves under the pointer.
      if (inUse.mayMoveAll()) reads.readAgain();
      return undated.rereadQuietly();
    },
    ended: () => latest.read()(),
  };
  return useLiveReread(steps, source, tableIds);
}

export function useCalendarBackOnline(online: boolean, { accessChanged }: PageReread): void {
  useOnChange(online, (isOnline) => {
    if (isOnline) accessChanged();
  });
}
