import {
  layoutFieldsOf,
  sentTokenOf,
  type LayoutFieldList,
} from '../../table-view/field-layout/layout-fields';
import type { ColumnListFields } from './column-list';

/** What 資料集列表 reads of the fields that the same box edits. */
export const columnListFieldsOf = (list: LayoutFieldList): ColumnListFields<LayoutDraft> => ({
  ...layoutFieldsOf(list),
  sentTokenOf: sentTokenOf(list),
});

type LayoutDraft = ReturnType<typeof layoutFieldsOf>['drafts'][number];
