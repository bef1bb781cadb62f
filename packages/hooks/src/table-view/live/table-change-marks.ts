import { serverTimeMs } from '@velmora/core/time/time-words';
import { siteTimers } from '@velmora/core/time/site-time';
import type { Timers } from '@velmora/core/time/timers';
import type { TableChangeMark, TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useState } from 'react';
import { useLatest } from '../../shared/use-latest';
import { createFollowedTables, useFollowedTables, type FollowedTables } from './followed-tables';

/** Called when somebody has changed a table on the site. */
export interface TableChangeMarkListeners {
  viewsChanged?(tableId: string): void;
  fieldsChanged?(tableId: string): void;
  rowsChanged?(tableId: string): void;
}

type Change = keyof TableChangeMarkListeners;

/** In the order in which changes are reported. New fields come before the rows that contain their values. */
const TIME_OF_CHANGE: Record<Change, keyof TableChangeMark> = {
  viewsChanged: 'viewsChangedAt',
  fieldsChanged: 'fieldsChangedAt',
  rowsChanged: 'rowsChangedAt',
};
const CHANGES = Object.keys(TIME_OF_CHANGE) as Change[];

/** A change is reported when there was no further one for this time. */
const LIVE_REREAD_QUIET_MS = 300;

/** A first mark that arrives later than this may include changes that the screen has not read. */
const FIRST_MARK_MS = 1000;

/** Watches the change marks of the tables on a screen. `listeners` is called each time that something is reported. */
export function createTableChangeMarkWatches(
  listeners: () => TableChangeMarkListeners,
  timers: Pick<Timers, 'after' | 'now'> = siteTimers,
): FollowedTables<TableChangeMarkSource> {
  return createFollowedTables((tableId, source) => {
    let last: TableChangeMark | null = null;
    let isWatched = true;
    let cancelReport = () => {};
    const unreported = new Set<Change>();
    let isLate = false;
    const cancelLateTimer = timers.after(FIRST_MARK_MS, () => (isLate = true));
    const watchedSince = timers.now();
    const isNews = (time: string | null) => (serverTimeMs(time) ?? 0) >= watchedSince;

    const report = () => {
      const changes = CHANGES.filter((change) => unreported.has(change));
      unreported.clear();
      const current = listeners();
      for (const change of changes) current[change]?.(tableId);
    };

    const stop = source.watch(tableId, (mark) => {
      if (!isWatched) return;
      // The screen has just read the table, so a first mark that arrives at once reports nothing new, unless the table
      // has changed since. If the local database is still being opened, the first mark may arrive much later.
      if (!last)
        for (const change of CHANGES)
          if (isLate || isNews(mark[TIME_OF_CHANGE[change]])) unreported.add(change);
      const before = last ?? mark;
      last = mark;
      for (const change of CHANGES) {
        const time = TIME_OF_CHANGE[change];
        if (mark[time] !== before[time]) unreported.add(change);
      }
      if (unreported.size === 0) return;
      cancelReport();
      cancelReport = timers.after(LIVE_REREAD_QUIET_MS, report);
    });

    return () => {
      isWatched = false;
      cancelReport();
      cancelLateTimer();
      stop();
    };
  });
}

/** Watches the change marks of the tables while the component is mounted. Without `source`, nothing is reported. */
export function useTableChangeMarks(
  tableIds: readonly string[],
  source: TableChangeMarkSource | null,
  listeners: TableChangeMarkListeners,
): void {
  const latest = useLatest(listeners);
  const [watches] = useState(() => createTableChangeMarkWatches(latest.read));
  useFollowedTables(watches, tableIds, source);
}
