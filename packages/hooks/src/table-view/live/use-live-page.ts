import type { RowsConnectivity } from '@velmora/core/platform/platform-interfaces';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect, useState } from 'react';
import type { PageRows } from '../../custom-data/rows-list/page-rows';
import { useOnChange } from '../../shared/use-on-change';
import { useToday } from '../../shared/use-today';
import { isAnyBoxOpen } from '../open-boxes';
import type { RowsPage } from '../rows-page';
import { createLiveReread, type LiveRereadSteps } from './live-reread';
import { useTableChangeMarks } from './table-change-marks';
import { useTableChannels } from './table-channels';

/** What tells a page that its data may be out of date. */
export interface LiveSources {
  marks: TableChangeMarkSource | null;
  socket: Pick<CollabSocket, 'join' | 'leave'> | null;
  online: boolean;
  /** Told that rows are shown, so that they can be edited in a short gap of the connection. */
  forRows?: Pick<RowsConnectivity, 'show'> | undefined;
}

interface LivePage
  extends
    Pick<RowsPage, 'openBoxes' | 'lists' | 'inUse' | 'importCount'>,
    Omit<LiveRereadSteps, 'holdsLists'> {
  /** Called after an import or a Bulk Change, before the rows are read again. */
  onManyChanged?(bulkChangeId?: string): void;
  /** Called when the connection was lost. */
  onOffline?(): void;
}

/**
 * Reads the data of a page with views again, without scrolling: when somebody has changed one of its tables or the
 * permissions, on a new day, and when the connection returns. An open row stays open. Later changes of `readRows`,
 * `readLists` and `ended` are ignored.
 */
export function useLivePage(
  { openBoxes, lists, inUse, importCount, onManyChanged, onOffline, ...steps }: LivePage,
  { marks, socket, online, forRows }: LiveSources,
  /** The tables of the shown views. */
  tableIds: readonly string[],
  /** The tables whose imports and permissions concern the page. */
  joinedIds = tableIds,
): void {
  const [live] = useState(() =>
    createLiveReread({ ...steps, holdsLists: () => isAnyBoxOpen(openBoxes.getState()) }),
  );
  useEffect(() => live.start(), [live]);
  useEffect(() => forRows?.show(lists.wereRead), [forRows, lists]);
  useEffect(() => openBoxes.subscribe(live.released), [openBoxes, live]);
  // The rows are also read again when they can take their true order.
  useEffect(() => inUse.onRest(live.rowsChanged), [inUse, live]);
  useTableChangeMarks(tableIds, marks, {
    rowsChanged: live.rowsChanged,
    fieldsChanged: live.listsChanged,
    viewsChanged: live.listsChanged,
    fieldsAskedAt: lists.tablesAskedAt,
  });
  const manyChanged = (bulkChangeId?: string) => {
    onManyChanged?.(bulkChangeId);
    live.rowsChanged();
  };
  useTableChannels(joinedIds, socket, {
    onRejoined: live.listsChanged,
    onImportFinished(succeeded) {
      importCount.setState(({ count }) => ({ count: count + 1 }));
      if (succeeded) manyChanged();
    },
    onBulkChangeFinished: manyChanged,
    onPermissionsChanged: live.accessChanged,
  });
  // The site calculates a 公式 when its row is read, and one such as "days left" has another result on a new day.
  useOnChange(useToday().toString(), live.rowsChanged);
  useOnChange(online, (isOnline) => (isOnline ? live.accessChanged() : onOffline?.()));
}

interface LiveList extends Omit<LivePage, 'readRows' | 'ended' | 'onOffline'> {
  rows: Pick<PageRows, 'rereadLoaded' | 'readIfGroupingChanged'>;
}

/**
 * The same for a page that shows a list. `onReread` is called when its rows were read again. Offline, rows cannot be
 * grouped, so grouped ones are read as one list.
 */
export const useLiveList = (
  { rows, ...page }: LiveList,
  sources: LiveSources,
  tableIds: readonly string[],
  onReread: () => void,
): void =>
  useLivePage(
    {
      ...page,
      async readRows() {
        const outcome = await rows.rereadLoaded();
        if (outcome === 'answered') onReread();
        return outcome !== 'failed';
      },
      onOffline: rows.readIfGroupingChanged,
    },
    sources,
    tableIds,
  );
