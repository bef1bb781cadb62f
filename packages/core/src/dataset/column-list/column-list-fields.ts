import {
  layoutFieldsOf,
  sentTokenOf,
  type LayoutFieldList,
} from '../../table-view/field-layout/layout-fields';
import type { ColumnListFields } from './column-list';

/** The fields in the form that the column list needs. */
export const columnListFieldsOf = (list: LayoutFieldList): ColumnListFields<LayoutDraft> => ({
  ...layoutFieldsOf(list),
  sentTokenOf: sentTokenOf(list),
});

type LayoutDraft = ReturnType<typeof layoutFieldsOf>['drafts'][number];
