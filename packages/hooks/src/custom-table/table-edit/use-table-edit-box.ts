import type { TableEditStart } from '@velmora/core/custom-table/table-edit/table-edit-start';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import { useEffect, useState } from 'react';
import { useConnectivity } from '../../platform/connectivity-context';
import { useIsMounted } from '../../shared/use-is-mounted';
import { useLatest } from '../../shared/use-latest';
import { useTableList, useTableListReads } from '../use-table-list';
import { createTableEditBox, type TableEditBox } from './table-edit-box';

export interface TableEditBoxProps {
  /** Only read when the dialog is opened. */
  start: TableEditStart;
  /** Reads the list of tables in the settings again. */
  afterSave(): Promise<unknown>;
  onClose(): void;
  /** Shows a message that stays after the dialog has closed. */
  tell(words: string): void;
}

/** Creates the state of 編輯資料表 once for each mounted dialog. */
export function useTableEditBox(props: TableEditBoxProps): TableEditBox {
  const latest = useLatest(props);
  const tableList = useTableList();
  const { ensureLoaded, reload, leave } = useTableListReads(tableList);
  const connectivity = useConnectivity();
  const isShown = useIsMounted();
  const [box] = useState(() =>
    createTableEditBox({
      start: props.start,
      afterSave() {
        // The apps use another list of tables, which must be updated too.
        reload().catch(() => tableList.getState().expire());
        return latest.read().afterSave();
      },
      // If the response arrives late, the dialog of another table may be open, which must not be closed.
      close() {
        if (isShown()) latest.read().onClose();
      },
      tell: (words) => latest.read().tell(words),
      isShown,
    }),
  );

  useEffect(() => {
    void box.open();
  }, [box]);
  useEffect(() => {
    // Needed for the names of the tables in 關聯 fields. Until the list was read, their cards show that it is loading.
    const readTables = () => ensureLoaded().then(() => false);
    readTables().catch(() => {});
    const stopReading = retryWhileNeeded(connectivity, readTables);
    return () => {
      stopReading();
      leave();
    };
  }, [ensureLoaded, leave, connectivity]);
  return box;
}
