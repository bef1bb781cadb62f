import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useTableTransfer } from '@velmora/hooks/custom-table/transfer/use-table-transfer';
import { TableExportSection } from './table-export-section';
import { TableImportList } from './table-import-list';
import { TableImportSection } from './table-import-section';

export interface TableTransferTabProps {
  tableId: string;
  /** Names the exported file. */
  tableName: string;
  /** What the table calls its own two fields. */
  names: Readonly<Record<BuiltinField, string>>;
  /** Null while the settings are those of no saved view. */
  view: ViewRef | null;
  canViewRows: boolean;
  canCreateRow: boolean;
  canEditFields: boolean;
  /** The tab is the open one. */
  active: boolean;
  /** How many imports into the table have ended, as far as the page heard of them. */
  importsFinished?: number;
}

/** 匯入匯出: the rows of a table as a CSV file. The site writes and reads it. */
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
