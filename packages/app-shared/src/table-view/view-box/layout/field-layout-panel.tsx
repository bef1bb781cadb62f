import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import type { FieldLayoutPart } from '@velmora/hooks/table-view/settings-box/layout/field-layout-part';
import { useFieldLayout } from '@velmora/hooks/table-view/settings-box/layout/use-field-layout';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { FieldLayoutEditor } from './field-layout-editor';

export interface FieldLayoutPanelProps {
  part: Pick<FieldLayoutPart, 'store' | 'tableId'>;
  /** The field list that is edited in the same dialog. */
  fields: FieldListStore;
  /** True if the person may not change the view. */
  readonly: boolean;
}

/** The 視圖欄位 tab in the settings of a view. It sets the layout of a row's dialog. */
export function FieldLayoutPanel({ part, fields, readonly }: FieldLayoutPanelProps) {
  const layout = useFieldLayout(part.store, fields, !readonly);
  return (
    <div className="flex flex-col gap-4">
      <FormPaneTitle>視圖欄位</FormPaneTitle>
      <FieldLayoutEditor layout={layout} readonly={readonly} tableId={part.tableId} />
    </div>
  );
}
