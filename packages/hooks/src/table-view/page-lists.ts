import type { QueryClient } from '@tanstack/react-query';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { tableListReadsOver, type TableListStore } from '../custom-table/table-list-store';
import { areViewsFromDevice, listedViews, viewListKey, viewListQuery } from './view-list';

export interface PageListsParts {
  kind: TableViewKind;
  http: HttpClient;
  queryClient: QueryClient;
  tableList: TableListStore;
  isOnline(): boolean;
}

/** The views and tables for one visit of a page. */
export interface PageLists {
  /** Several callers share one read. If it fails, the next call reads again. */
  ensureLoaded(): Promise<void>;
  /** If the tables and views are already being read, they are read once more, because that read may be out of date. */
  reload(): Promise<void>;
  /**
   * When the shown tables were requested, by the computer's clock. This may be long before the visit. Infinity if they
   * are only being read now.
   */
  tablesAskedAt(): number;
  /** Whether the tables or the views are those that are stored on the device, which may be older than the site's. */
  areFromDevice(): boolean;
  /** Whether this visit has read the tables and views from the site. */
  wereRead(): boolean;
  /** Why nothing can be created on the page. Null if the person's permissions are known. */
  readOnlyReason(): string | null;
  leave(): void;
  /**
   * False if the site does not list the view. True while its list is not read, or there is only the one on the device,
   * because that may lack views which exist on the site.
   */
  lists(viewId: string): boolean;
  tableOf(tableId: string | null): CustomTable | null;
}

export function createPageLists({ kind, http, queryClient, tableList, isOnline }: PageListsParts): PageLists {
  const tableReads = tableListReadsOver(tableList, http, isOnline);
  // Always read, because views may have been created, renamed or deleted elsewhere since the last visit.
  const readViews = () => queryClient.fetchQuery(viewListQuery(http, kind));
  const tableOf = (tableId: string | null) =>
    tableList.getState().tables.find(({ id }) => id === tableId) ?? null;

  const areFromDevice = () => tableList.getState().isFromDevice || areViewsFromDevice(queryClient, kind);

  /** A read that began before a change does not contain it, so `reload` does not share the one that is running. */
  const inTurn = createOneAfterAnother();
  let hasRead = false;

  const readBoth = async () => {
    // A list that was read online contains the person's permissions for each table. Offline there are none, so the list
    // is read again.
    const hasRights = isOnline() && !tableList.getState().isFromDevice;
    const readTables = hasRights ? tableReads.ensureLoaded : tableReads.reload;
    const [{ data: views }] = await Promise.all([readViews(), readTables()]);
    const isComplete = views.every(({ custom_table_id: tableId }) => tableOf(tableId));
    if (!isComplete) await tableReads.reload();
    hasRead = true;
  };
  let shared: Promise<void> | null = null;

  return {
    ensureLoaded() {
      if (isOnline() && areFromDevice()) shared = null;
      shared ??= inTurn(readBoth).catch((error: unknown) => {
        shared = null;
        throw error;
      });
      return shared;
    },
    reload: () =>
      inTurn(async () => {
        // Waits for both reads even if one fails, so that the other list is up to date if the caller continues.
        const reads = await Promise.allSettled([readViews(), tableReads.reload()]);
        for (const read of reads) if (read.status === 'rejected') throw read.reason;
        hasRead = true;
      }),
    tablesAskedAt() {
      const { loaded, askedAt } = tableList.getState();
      return loaded ? askedAt : Infinity;
    },
    areFromDevice,
    wereRead: () => hasRead && !areFromDevice(),
    readOnlyReason: () => readOnlyReasonOf(!areFromDevice()),
    leave: tableReads.leave,
    lists: (viewId) =>
      !isOnline() ||
      queryClient.getQueryData(viewListKey(kind)) === undefined ||
      areViewsFromDevice(queryClient, kind) ||
      listedViews(queryClient, kind).some(({ id }) => id === viewId),
    tableOf,
  };
}
