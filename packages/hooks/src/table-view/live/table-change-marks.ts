import { serverTimeMs } from '@velmora/core/time/time-words';
import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import type { TableChangeMark, TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useState } from 'react';
import { useLatest } from '../../shared/use-latest';
import { createFollowedTables, useFollowedTables, type FollowedTables } from './followed-tables';

/** What a screen hears when a table changed at the site, whoever changed it. */
export interface TableChangeMarkListeners {
  viewsChanged?(tableId: string): void;
  fieldsChanged?(tableId: string): void;
  rowsChanged?(tableId: string): void;
}

type Change = keyof TableChangeMarkListeners;

/** In the order in which they are told: a new field is there before the rows that hold its values. */
const TIME_OF_CHANGE: Record<Change, keyof TableChangeMark> = {
  viewsChanged: 'viewsChangedAt',
  fieldsChanged: 'fieldsChangedAt',
  rowsChanged: 'rowsChangedAt',
};
const CHANGES = Object.keys(TIME_OF_CHANGE) as Change[];

/** A table whose mark keeps moving is told of once it stood still for this long. */
const LIVE_REREAD_QUIET_MS = 300;

/** A mark that takes longer than this to arrive may already tell of changes that the screen has not read. */
const FIRST_MARK_MS = 1000;

/** Watches the marks of the tables on a screen. `listeners` is asked each time that something is told. */
export function createTableChangeMarkWatches(
  listeners: () => TableChangeMarkListeners,
  timers: Pick<Timers, 'after' | 'now'> = siteTimers,
): FollowedTables<TableChangeMarkSource> {
  return createFollowedTables((tableId, source) => {
    let last: TableChangeMark | null = null;
    let isWatched = true;
    let takeTimerBack = () => {};
    const owed = new Set<Change>();
    let isLate = false;
    const takeLateTimerBack = timers.after(FIRST_MARK_MS, () => (isLate = true));
    const watchedSince = timers.now();
    const isNews = (time: string | null) => (serverTimeMs(time) ?? 0) >= watchedSince;

    const tell = () => {
      const told = CHANGES.filter((change) => owed.has(change));
      owed.clear();
      const heard = listeners();
      for (const change of told) heard[change]?.(tableId);
    };

    const stop = source.watch(tableId, (mark) => {
      if (!isWatched) return;
      // The screen has just read the table, so a first mark that comes at once tells nothing new, unless the table has
      // changed since. The first one of a device whose database still opens and syncs may come long after that read.
      if (!last)
        for (const change of CHANGES) if (isLate || isNews(mark[TIME_OF_CHANGE[change]])) owed.add(change);
      const before = last ?? mark;
      last = mark;
      for (const change of CHANGES) {
        const time = TIME_OF_CHANGE[change];
        if (mark[time] !== before[time]) owed.add(change);
      }
      if (owed.size === 0) return;
      takeTimerBack();
      takeTimerBack = timers.after(LIVE_REREAD_QUIET_MS, tell);
    });

    return () => {
      isWatched = false;
      takeTimerBack();
      takeLateTimerBack();
      stop();
    };
  });
}

/** Watches the tables that a screen shows, for as long as it is drawn. Without a source it hears nothing. */
export function useTableChangeMarks(
  tableIds: readonly string[],
  source: TableChangeMarkSource | null,
  listeners: TableChangeMarkListeners,
): void {
  const latest = useLatest(listeners);
  const [watches] = useState(() => createTableChangeMarkWatches(latest.read));
  useFollowedTables(watches, tableIds, source);
}
