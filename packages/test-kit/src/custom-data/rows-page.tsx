import { RowModalStack, type RowModalPageBox } from '@velmora/app-shared/custom-data-modal/row-modal-stack';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { makeDraftRow } from '@velmora/core/custom-data/row/draft-row';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { trashRow } from '@velmora/core/custom-data/row/row-requests';
import { readRowBatch } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { readTables } from '@velmora/core/custom-table/table/table-requests';
import { loadedRead } from '@velmora/core/async/read';
import type { TableView } from '@velmora/core/table-view/table-view';
import { readViews } from '@velmora/core/table-view/view-requests';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { Button } from '@velmora/ui/button/button';
import { useEffect, useState } from 'react';

interface Loaded {
  tables: CustomTable[];
  views: TableView[];
  rows: CustomDataRow[];
}

const NOTHING: Loaded = { tables: [], views: [], rows: [] };

/** A small page over one dataset view: a button for each row, and the dialog of the open one. */
export function RowsPage({ viewId, ...more }: { viewId: string } & Partial<RowModalPageBox>) {
  const http = useHttpClient();
  const { currentUser } = useWorkspacePage().pageData;
  const [{ tables, views, rows }, setLoaded] = useState(NOTHING);
  const [opened, setOpened] = useState<{ boxKey: number; row: BoxRow } | null>(null);
  const view = views.find(({ id }) => id === viewId) ?? null;

  useEffect(() => {
    void (async () => {
      const [{ data: tables }, { data: views }, { rows }] = await Promise.all([
        readTables(http),
        readViews(http, 'dataset'),
        readRowBatch(http, 'rows', { dataset_view: viewId }),
      ]);
      setLoaded({ tables, views, rows });
    })();
  }, [http, viewId]);

  const open = (row: BoxRow) => setOpened((before) => ({ boxKey: (before?.boxKey ?? 0) + 1, row }));
  const updateRow = (fresh: CustomDataRow) =>
    setLoaded((before) => ({
      ...before,
      rows: before.rows.some(({ id }) => id === fresh.id)
        ? before.rows.map((row) => (row.id === fresh.id ? fresh : row))
        : [...before.rows, fresh],
    }));

  async function trash(row: BoxRow, sendEdits: () => Promise<boolean>): Promise<void> {
    if (row.id === null || !(await sendEdits())) return;
    setOpened(null);
    await trashRow(http, row.id);
  }

  return (
    <main className="flex flex-col items-start gap-2 p-8">
      {rows.map((row) => (
        <Button key={row.id} variant="outline" onClick={() => open(row)}>
          {rowLabel(row)}
        </Button>
      ))}
      {view && (
        <Button onClick={() => open(makeDraftRow(view.custom_table_id!, currentUser))}>新增資料</Button>
      )}
      <RowModalStack
        kind="dataset"
        views={{ listed: () => views, projects: () => [] }}
        onLinkedRowSaved={updateRow}
        pageBox={
          opened && {
            ...more,
            ...opened,
            view,
            tables,
            offered: loadedRead(tables),
            onClose: () => setOpened(null),
            onUpdated(fresh) {
              updateRow(fresh);
              // The response to a save may arrive after the dialog was closed or another row was opened.
              setOpened((now) =>
                now?.boxKey === opened.boxKey && (now.row.id ?? fresh.id) === fresh.id
                  ? { ...now, row: fresh }
                  : now,
              );
            },
            onTrash: (sendEdits) => trash(opened.row, sendEdits),
          }
        }
      />
    </main>
  );
}
