import type { TransferInfo } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { readTransferInfo } from '@velmora/core/custom-table/transfer/transfer-requests';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { useLatest } from '../../shared/use-latest';
import { createTableTransferStore, type TableTransferStore } from './table-transfer-store';

export interface TableTransferOptions {
  tableId: string;
  /** The view in whose settings the tab is shown. */
  view: ViewRef | null;
  /** Whether the tab is open. */
  active: boolean;
  /** The number of imports into the table that have ended since the page was opened. */
  importsFinished?: number;
  /** The state from the last time that the tab was mounted, if the caller keeps it. */
  kept?: TableTransferStore;
}

export interface TableTransfer {
  info: TransferInfo | null;
  infoFailed: boolean;
  /** Changes whenever an import starts or ends. */
  importsRefreshKey: number;
  importStarted(): void;
  /** Reads `info` again after an import has added rows. */
  importEnded(): void;
  record: TableTransferStore;
}

/** The state of 匯入匯出. `info` is read when the tab is opened for the first time, and after each import. */
export function useTableTransfer(options: TableTransferOptions): TableTransfer {
  const { tableId, view, active, importsFinished = 0, kept } = options;
  const http = useHttpClient();
  const place = JSON.stringify([tableId, view?.kind, view?.id]);
  // Each table and view has its own `info`.
  const own = useMemo(() => ({ place, record: createTableTransferStore() }), [place]);
  const record = kept ?? own.record;
  const { info, infoFailed, importsStarted, importStarted, open, readAgain } = useStore(record);
  const readInfo = useLatest(() => readTransferInfo(http, tableId, view));

  useEffect(() => {
    if (active) open(readInfo.read());
  }, [active, open, readInfo]);

  return {
    info,
    infoFailed,
    importsRefreshKey: importsStarted + importsFinished,
    importStarted,
    importEnded: () => readAgain(readInfo.read()),
    record,
  };
}
