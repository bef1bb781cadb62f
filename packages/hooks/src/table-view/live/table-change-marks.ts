import { siteTimeAt } from '@velmora/core/time/site-time';
import { serverTimeMs } from '@velmora/core/time/time-words';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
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

/** The clocks of the computer and the site may differ by this much. At worst, a table is read once more than needed. */
const CLOCKS_DIFFER_MS = 10_000;

export interface TableChangeMarkWatchesParts {
  /** Read each time that something is reported. */
  listeners(): TableChangeMarkListeners;
  /** When the page requested the fields of its tables, by the computer's clock. All else was requested since it opened. */
  fieldsAskedAt(): number;
  timers?: Pick<Timers, 'after' | 'now'>;
}

/**
 * Watches the change marks of the tables on a page. Each change that the page has not read is reported, whenever its
 * mark arrives: the first mark of a table is compared with the time at which the page requested what it shows, and
 * later ones with the mark whose changes were reported last, even if the table was not shown in between.
 */
export function createTableChangeMarkWatches({
  listeners,
  fieldsAskedAt,
  timers = systemTimers,
}: TableChangeMarkWatchesParts): FollowedTables<TableChangeMarkSource> {
  const openedAt = timers.now();
  /** The last mark of each table whose changes were reported. */
  const reported = new Map<string, TableChangeMark>();

  const isUnread = (change: Change, time: string | null) => {
    const askedAt = change === 'fieldsChanged' ? Math.min(fieldsAskedAt(), openedAt) : openedAt;
    return (serverTimeMs(time) ?? 0) >= siteTimeAt(askedAt) - CLOCKS_DIFFER_MS;
  };
  const changesIn = (tableId: string, mark: TableChangeMark) => {
    const before = reported.get(tableId);
    return CHANGES.filter((change) => {
      const time = TIME_OF_CHANGE[change];
      return before ? mark[time] !== before[time] : isUnread(change, mark[time]);
    });
  };

  return createFollowedTables((tableId, source) => {
    let isWatched = true;
    let cancelReport = () => {};

    const report = (mark: TableChangeMark) => {
      const changes = changesIn(tableId, mark);
      reported.set(tableId, mark);
      const current = listeners();
      for (const change of changes) current[change]?.(tableId);
    };

    const stop = source.watch(tableId, (mark) => {
      if (!isWatched) return;
      cancelReport();
      if (changesIn(tableId, mark).length === 0) reported.set(tableId, mark);
      else cancelReport = timers.after(LIVE_REREAD_QUIET_MS, () => report(mark));
    });

    return () => {
      isWatched = false;
      cancelReport();
      stop();
    };
  });
}

/** Watches the change marks of the tables while the component is mounted. Without `source`, nothing is reported. */
export function useTableChangeMarks(
  tableIds: readonly string[],
  source: TableChangeMarkSource | null,
  { fieldsAskedAt, ...listeners }: TableChangeMarkListeners & { fieldsAskedAt(): number },
): void {
  const latest = useLatest(listeners);
  const [watches] = useState(() => createTableChangeMarkWatches({ listeners: latest.read, fieldsAskedAt }));
  useFollowedTables(watches, tableIds, source);
}
