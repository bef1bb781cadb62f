import type { TableEditStart } from '@velmora/core/custom-table/table-edit/table-edit-start';
import { useEffect, useLayoutEffect, useState } from 'react';
import { holdValue } from '../../shared/hold-value';
import { useLatest } from '../../shared/use-latest';
import { useTableList, useTableListReads } from '../use-table-list';
import { createTableEditBox, type TableEditBox } from './table-edit-box';

export interface TableEditBoxProps {
  /** Read once, when the box opens. */
  start: TableEditStart;
  /** Reads the settings' list of tables again. */
  afterSave(): Promise<unknown>;
  onClose(): void;
}

/** Opens 編輯資料表 once for the life of its screen. */
export function useTableEditBox(props: TableEditBoxProps): TableEditBox {
  const latest = useLatest(props);
  const tableList = useTableList();
  const { ensureLoaded, reload, leave } = useTableListReads(tableList);
  const [{ box, shown }] = useState(() => {
    const shown = holdValue(false);
    const box = createTableEditBox({
      start: props.start,
      afterSave() {
        // The apps show the tables of the page's own list.
        reload().catch(() => tableList.getState().expire());
        return latest.read().afterSave();
      },
      // A save that lands later must not close the box of another table.
      close() {
        if (shown.read()) latest.read().onClose();
      },
    });
    return { box, shown };
  });

  useLayoutEffect(() => {
    shown.take(true);
    return () => shown.take(false);
  }, [shown]);
  useEffect(() => {
    void box.open();
  }, [box]);
  useEffect(() => {
    // A 關聯 field names its table. Without the list, its card goes on saying that the name is being read.
    ensureLoaded().catch(() => {});
    return leave;
  }, [ensureLoaded, leave]);
  return box;
}
