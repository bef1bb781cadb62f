import type { FieldListStore } from '@velmora/hooks/custom-table/field-editor/field-list-store';
import type { FieldLayoutPart } from '@velmora/hooks/table-view/settings-box/layout/field-layout-part';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import type { FC } from 'react';

export interface FieldLayoutPanelProps {
  part: Pick<FieldLayoutPart, 'store' | 'tableId'>;
  fields: FieldListStore;
  /** The reader may not change the view. */
  readonly: boolean;
}

export const FieldLayoutPanel: FC<FieldLayoutPanelProps> = () => <FormPaneTitle>視圖欄位</FormPaneTitle>;
