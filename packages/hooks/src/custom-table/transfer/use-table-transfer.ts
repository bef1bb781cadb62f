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
  /** The view in whose settings the tab is drawn. */
  view: ViewRef | null;
  /** The tab is the open one. */
  active: boolean;
  /** How many imports into the table have ended, as far as the page heard of them. */
  importsFinished?: number;
  /** For a host that keeps the record while the tab is drawn anew. */
  kept?: TableTransferStore;
}

export interface TableTransfer {
  info: TransferInfo | null;
  infoFailed: boolean;
  /** Moves whenever an import starts or ends. */
  importsRefreshKey: number;
  importStarted(): void;
  /** Reads the numbers again, since an import has added rows. */
  importEnded(): void;
  record: TableTransferStore;
}

/** The numbers of 匯入匯出. They are read when the tab is first open, and after each import. */
export function useTableTransfer(options: TableTransferOptions): TableTransfer {
  const { tableId, view, active, importsFinished = 0, kept } = options;
  const http = useHttpClient();
  const place = JSON.stringify([tableId, view?.kind, view?.id]);
  // Another table or view has numbers of its own.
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
