/*
 * Shows the field editor of a table once it is read, and gives the editor the table's id and a way
 * to ask for its current name.
 */
import { FieldEditor } from '@velmora/app-shared/custom-table/fields/field-editor';
import { ThisTableContext } from '@velmora/app-shared/custom-table/fields/settings/this-table-context';
import type { TableEditBox } from '@velmora/hooks/custom-table/table-edit/table-edit-box';
import { useMemo } from 'react';
import { useStore } from 'zustand';

/** The 資料表欄位 tab. It is empty until the table is read. */
export function TableEditFieldsTab({ box }: { box: Pick<TableEditBox, 'read' | 'name' | 'fields'> }) {
  const table = useStore(box.read, (state) => state.table);
  const id = table?.id ?? null;
  // The memo keeps the context value the same while the name is typed, and readName still returns
  // the latest text because it looks into the store at each call.
  const thisTable = useMemo(() => ({ id, readName: () => box.name.getState().name }), [id, box]);
  return (
    table && (
      <ThisTableContext value={thisTable}>
        <FieldEditor store={box.fields} readonly={!table.can_edit_fields} />
      </ThisTableContext>
    )
  );
}
