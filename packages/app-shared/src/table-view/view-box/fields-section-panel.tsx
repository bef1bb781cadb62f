import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useMemo } from 'react';
import { FieldEditor } from '../../custom-table/fields/field-editor';
import { ThisTableContext } from '../../custom-table/fields/settings/this-table-context';

export interface FieldsSectionPanelProps {
  /** The field list that all tabs of the dialog use. */
  fields: FieldListStore;
  table: Pick<CustomTable, 'id' | 'name'>;
  canEditFields: boolean;
}

/** 資料表欄位 in the settings of a view: the fields of its Source Table. */
export function FieldsSectionPanel({ fields, table: { id, name }, canEditFields }: FieldsSectionPanelProps) {
  const thisTable = useMemo(() => ({ id, readName: () => name }), [id, name]);
  return (
    <div className="flex flex-col gap-5">
      <FormPaneTitle>資料表欄位</FormPaneTitle>
      <ThisTableContext value={thisTable}>
        <FieldEditor store={fields} readonly={!canEditFields} />
      </ThisTableContext>
    </div>
  );
}
