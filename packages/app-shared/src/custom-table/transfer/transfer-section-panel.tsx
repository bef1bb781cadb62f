/*
 * Shows the transfer tab for the Source Table of the live page. The table's id is the key, so a
 * change to another table mounts the tab anew and no state of the former table is carried over.
 */
import { builtinNamesOf } from '@velmora/core/custom-table/table/builtin-names';
import { TRANSFER_TAB } from '@velmora/core/table-view/view-setting-path';
import { useBoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import type { ViewBoxBasis, ViewBoxPage } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { TableTransferTab } from './table-transfer-tab';

export interface TransferSectionPanelProps {
  basis: Pick<ViewBoxBasis, 'kind' | 'tab'>;
  live: ViewBoxPage;
}

/** The 匯入匯出 section in the settings of a view. It is about the rows of its Source Table. */
export function TransferSectionPanel({ basis, live }: TransferSectionPanelProps) {
  // `view` can be null, and then null is handed on in place of a reference with a kind and an id.
  const { view, table, importsFinished } = live;
  // Compares the tab that the settings box has open with this section's own.
  const isOpen = useBoxTab(basis.tab) === TRANSFER_TAB;
  return (
    <TableTransferTab
      key={table.id}
      tableId={table.id}
      tableName={table.name}
      names={builtinNamesOf({ title: table.title_label, content: table.content_label })}
      view={view && { kind: basis.kind, id: view.id }}
      canViewRows={table.can_view_rows}
      canCreateRow={table.can_create_row}
      canEditFields={table.can_edit_fields}
      active={isOpen}
      importsFinished={importsFinished}
    />
  );
}
