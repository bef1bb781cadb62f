/*
 * Puts the export, the import and the list of recent imports together and connects them through
 * `useTableTransfer`. The hook gives the export its count and the import its size limit, and
 * receives the start from the import section and the end from the list. The refresh key it returns
 * goes to the list. The rights on the table decide about the first two sections, while the list is
 * shown in either case.
 */
import { builtinNamesOf } from '@velmora/core/custom-table/table/builtin-names';
import { TRANSFER_TAB } from '@velmora/core/table-view/view-setting-path';
import { useTableTransfer } from '@velmora/hooks/custom-table/transfer/use-table-transfer';
import { useBoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import type { ViewBoxBasis, ViewBoxPage } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { TableExportSection } from './table-export-section';
import { TableImportList } from './table-import-list';
import { TableImportSection } from './table-import-section';

export interface TableTransferTabProps {
  basis: Pick<ViewBoxBasis, 'kind' | 'tab'>;
  live: ViewBoxPage;
}

/**
 * The 匯入匯出 tab in the settings of a view. It exports and imports the rows of the Source Table as a CSV file, which the
 * site writes and reads. Use the table's id as its key.
 */
export function TableTransferTab({ basis, live }: TableTransferTabProps) {
  const { table, importsFinished } = live;
  // Stays null without a view. The kind comes from the basis, because here only the id is taken
  // from the live view.
  const view = live.view && { kind: basis.kind, id: live.view.id };
  const names = builtinNamesOf({ title: table.title_label, content: table.content_label });
  // Goes to both the hook and the list, so that they agree on whether the tab is open.
  const active = useBoxTab(basis.tab) === TRANSFER_TAB;
  const transfer = useTableTransfer({ tableId: table.id, view, active, importsFinished });
  const { info, infoFailed, importsRefreshKey, importStarted, importEnded, record } = transfer;
  return (
    <div className="flex flex-col gap-8">
      {table.can_view_rows && (
        <TableExportSection table={table} names={names} view={view} info={info} infoFailed={infoFailed} />
      )}
      {table.can_create_row && (
        <TableImportSection
          table={table}
          names={names}
          view={view}
          maxKb={info?.import_max_kb ?? null}
          onStarted={importStarted}
          kept={record}
        />
      )}
      <TableImportList
        tableId={table.id}
        active={active}
        refreshKey={importsRefreshKey}
        onEnded={importEnded}
      />
    </div>
  );
}
