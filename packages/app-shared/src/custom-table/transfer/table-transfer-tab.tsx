import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useTableTransfer } from '@velmora/hooks/custom-table/transfer/use-table-transfer';
import { TableExportSection } from './table-export-section';
import { TableImportList } from './table-import-list';
import { TableImportSection } from './table-import-section';

export interface TableTransferTabProps {
  tableId: string;
  /** Used for the name of the exported file. */
  tableName: string;
  /** The table's own names for 標題 and 內容. */
  names: Readonly<Record<BuiltinField, string>>;
  /** Null if no saved view is open. */
  view: ViewRef | null;
  canViewRows: boolean;
  canCreateRow: boolean;
  canEditFields: boolean;
  /** Whether this tab is open. */
  active: boolean;
  /**
   * The number of imports into the table that have ended since the page was opened. The list is read again when it
   * changes.
   */
  importsFinished?: number;
}

/** The 匯入匯出 tab, which exports and imports the rows of a table as a CSV file. The site writes and reads the file. */
export function TableTransferTab(props: TableTransferTabProps) {
  const { tableId, names, view, canEditFields, active, importsFinished } = props;
  const transfer = useTableTransfer({ tableId, view, active, importsFinished });
  const { info, infoFailed, importsRefreshKey, importStarted, importEnded, record } = transfer;
  return (
    <div className="flex flex-col gap-8">
      {props.canViewRows && (
        <TableExportSection
          tableId={tableId}
          tableName={props.tableName}
          names={names}
          view={view}
          info={info}
          infoFailed={infoFailed}
        />
      )}
      {props.canCreateRow && (
        <TableImportSection
          tableId={tableId}
          names={names}
          view={view}
          canEditFields={canEditFields}
          maxKb={info?.import_max_kb ?? null}
          onStarted={importStarted}
          kept={record}
        />
      )}
      <TableImportList
        tableId={tableId}
        active={active}
        refreshKey={importsRefreshKey}
        onEnded={importEnded}
      />
    </div>
  );
}
