import { useEffect } from 'react';
import { useLivePage, type LiveSources } from '../table-view/live/use-live-page';
import { readQuietly } from '../table-view/read-quietly';
import { watchViewList } from '../table-view/watch-view-list';
import type { CalendarStores } from './calendar-stores';
import type { ShownCalendarViews } from './use-calendar-views';

// The following functions are each called once by the calendar.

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
export function useUndatedReads({ undated, readKeys }: CalendarStores, settling: boolean): void {
  useEffect(() => {
    if (settling) return;
    void undated.reload();
    return readKeys.subscribe(() => void undated.reload());
  }, [undated, readKeys, settling]);
}

/** Reads again what others have changed. `onReread` is called when the events were read again. */
export function useLiveCalendar(
  stores: CalendarStores,
  sources: LiveSources,
  /** The tables of the shown views, and those of all views in the list. */
  { shownTableIds, listedTableIds }: Pick<ShownCalendarViews, 'shownTableIds' | 'listedTableIds'>,
  onReread: () => void,
): void {
  const page = {
    ...stores,
    readLists: stores.rereadLists,
    readRows() {
      const { reads, undated, inUse } = stores;
      // What others have changed is read when the person has gone on, so that no event moves under the pointer.
      if (inUse.mayMoveAll()) reads.readAgain();
      return undated.rereadQuietly();
    },
    ended: onReread,
  };
  useLivePage(page, sources, shownTableIds, listedTableIds);
}
