import { checkImport, startImport } from '@velmora/core/custom-table/transfer/transfer-requests';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useStore } from 'zustand';
import { useLateRefusal } from '../../form/use-late-refusal';
import { useHttpClient } from '../../http/http-client-context';
import { createTableImportStore, type TableImportState } from './table-import-store';
import type { TableTransferStore } from './table-transfer-store';

/** The import of one table. `kept` keeps the selected file when the component is mounted again. */
export function useTableImport(
  tableId: string,
  view: ViewRef | null,
  onStarted: () => void,
  /** Called if the site refuses the import after the component was unmounted. */
  onRefusedLate: (words: string) => void,
  kept: TableTransferStore,
): TableImportState {
  const http = useHttpClient();
  const flow = kept.getState().importFlow(() =>
    createTableImportStore({
      check: (file) => checkImport(http, tableId, view, file),
      start: (importId, settings) => startImport(http, tableId, importId, settings),
      onStarted,
    }),
  );
  useLateRefusal({
    form: flow,
    isSending: ({ running }) => running,
    refusalOf: ({ why }) => why,
    nameOf: ({ fileName }) => fileName,
    tell: onRefusedLate,
  });
  return useStore(flow);
}
