/*
 * Shows the list of tables and opens the edit dialog for the one whose action was chosen. The
 * start values of that table are the only state here: they decide whether the dialog is there and
 * which table it edits. After a save the list is loaded again, so that a new name appears in it.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import {
  tableEditStartOf,
  type TableEditStart,
} from '@velmora/core/custom-table/table-edit/table-edit-start';
import { TABLE_LIST_ADDRESS } from '@velmora/core/settings/table-list-address';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { reloadListTable } from '@velmora/hooks/list-table/reload-list-table';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { TableEditBox } from './table-edit-box';

/** The 資料表 tab: every table that the person owns or has permission for. */
export function TablesTab() {
  const http = useHttpClient();
  const cache = useQueryClient();
  // Null means that no dialog is open. The address serves as the key of the dialog, so another
  // table gets fresh state and not the edits of the one before.
  const [edited, setEdited] = useState<TableEditStart | null>(null);
  return (
    <>
      <ListTable
        address={TABLE_LIST_ADDRESS}
        onAct={(call) => {
          // An action that yields no start values opens nothing and leaves a dialog that is
          // already open as it is.
          const start = tableEditStartOf(http, call);
          if (start) setEdited(start);
        }}
      />
      {edited && (
        <TableEditBox
          key={edited.address}
          start={edited}
          afterSave={() => reloadListTable(cache, TABLE_LIST_ADDRESS)}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}
