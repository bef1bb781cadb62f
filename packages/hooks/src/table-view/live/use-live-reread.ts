import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect, useState } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import { isAnyBoxOpen, type OpenBoxes } from '../open-boxes';
import { createLiveReread, type LiveRereadSteps } from './live-reread';
import { useTableChangeMarks } from './table-change-marks';

interface LivePage extends Omit<LiveRereadSteps, 'holdsLists'> {
  /** While one of them is open, the page's lists stay as they are. */
  openBoxes: StoreApi<OpenBoxes>;
}

/** Reads a page of views again when somebody changed one of its tables. Only the steps of the first draw count. */
export function useLiveReread(
  { openBoxes, ...steps }: LivePage,
  source: TableChangeMarkSource | null,
  tableIds: readonly string[],
): void {
  const [live] = useState(() =>
    createLiveReread({ ...steps, holdsLists: () => isAnyBoxOpen(openBoxes.getState()) }),
  );
  useEffect(() => openBoxes.subscribe(live.released), [openBoxes, live]);
  useTableChangeMarks(tableIds, source, {
    rowsChanged: live.rowsChanged,
    fieldsChanged: live.listsChanged,
    viewsChanged: live.listsChanged,
  });
}
