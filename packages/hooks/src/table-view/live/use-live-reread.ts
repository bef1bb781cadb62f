import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect, useState } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import type { ReadOutcome } from '../../custom-data/rows-list/row-batches';
import type { ListInUse } from '../../list-in-use/list-in-use';
import { useLatest } from '../../shared/use-latest';
import { useOnChange } from '../../shared/use-on-change';
import { useToday } from '../../shared/use-today';
import { isAnyBoxOpen, type OpenBoxes } from '../open-boxes';
import type { PageLists } from '../page-lists';
import { createLiveReread, type LiveReread, type LiveRereadSteps } from './live-reread';
import { useTableChangeMarks } from './table-change-marks';

/** Reads everything on the page again, at once or when no dialog is open. */
export type PageReread = Pick<LiveReread, 'listsChanged' | 'accessChanged'>;

interface LivePage extends Omit<LiveRereadSteps, 'holdsLists'> {
  /** While one of these dialogs is open, the tables and views of the page are not read again. */
  openBoxes: StoreApi<OpenBoxes>;
  lists: Pick<PageLists, 'tablesAskedAt'>;
  /** The rows are also read again when they can take their true order. */
  inUse: Pick<ListInUse, 'onRest'>;
}

/**
 * Reads the data of a page with views again when somebody has changed one of its tables, and on a new day. Later changes
 * of the functions in `steps` are ignored. Returns the functions that read everything again for another reason.
 */
export function useLiveReread(
  { openBoxes, lists, inUse, ...steps }: LivePage,
  source: TableChangeMarkSource | null,
  tableIds: readonly string[],
): PageReread {
  const [live] = useState(() =>
    createLiveReread({ ...steps, holdsLists: () => isAnyBoxOpen(openBoxes.getState()) }),
  );
  useEffect(() => live.start(), [live]);
  useEffect(() => openBoxes.subscribe(live.released), [openBoxes, live]);
  useEffect(() => inUse.onRest(live.rowsChanged), [inUse, live]);
  useTableChangeMarks(tableIds, source, {
    rowsChanged: live.rowsChanged,
    fieldsChanged: live.listsChanged,
    viewsChanged: live.listsChanged,
    fieldsAskedAt: lists.tablesAskedAt,
  });
  // The site calculates a 公式 when its row is read, and one such as "days left" has another result on a new day.
  useOnChange(useToday().toString(), live.rowsChanged);
  return live;
}

interface RereadList extends Omit<LivePage, 'readRows' | 'ended'> {
  rereadHeld(): Promise<ReadOutcome['kind']>;
}

/** The same for a page that shows a list. `onReread` is called when its rows were read again. */
export function useListReread(
  { rereadHeld, ...page }: RereadList,
  source: TableChangeMarkSource | null,
  tableIds: readonly string[],
  onReread: () => void,
): PageReread {
  const latest = useLatest(onReread);
  const steps = {
    ...page,
    async readRows() {
      const outcome = await rereadHeld();
      if (outcome === 'answered') latest.read()();
      return outcome !== 'failed';
    },
  };
  return useLiveReread(steps, source, tableIds);
}
