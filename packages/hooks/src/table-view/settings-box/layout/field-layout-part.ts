/*
 * Joins the card layout of a view to the list of fields in the same dialog. Whether the layout
 * changed, what is sent and what blocks a save are worked out from both stores at the time of the
 * call, which is why `stores` names both. A save collects the result through `write`, which leaves
 * an unchanged layout out of the body.
 */
import { tableFieldLayout, fieldLayoutCards } from '@velmora/core/custom-table/field-layout/row-layout';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import {
  fieldLayoutBlocker,
  fieldLayoutChanged,
  fieldLayoutPiece,
} from '@velmora/core/table-view/field-layout/layout-changes';
import { layoutFieldsOf, sentTokenOf } from '@velmora/core/table-view/field-layout/layout-fields';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import type { FieldListStore } from '../../../custom-table/field-editor/field-list-store';
import type { BoxPart } from '../box-part';
import { createFieldLayoutStore, type FieldLayoutStore } from './field-layout-store';

export interface FieldLayoutPartSource {
  /** The view and its table when the dialog was opened. Null for a new view. */
  openedView: Pick<TableView, 'field_layout'> | null;
  openedTable: CustomTable;
  /** The list of fields in the same dialog. */
  fields: FieldListStore;
  canEdit(): boolean;
}

/** 視圖欄位 in the settings of a view. */
export interface FieldLayoutPart extends BoxPart {
  store: FieldLayoutStore;
  tableId: string;
  write(body: ViewBody): void;
}

export function createFieldLayoutPart({
  openedView,
  openedTable,
  fields,
  canEdit,
}: FieldLayoutPartSource): FieldLayoutPart {
  // Null for a new view and also for a view without a layout. The cards then start from the layout
  // of the table.
  const saved = openedView?.field_layout ?? null;
  // A function, because fields can be added, removed or retyped after this part was created.
  const fieldsNow = () => layoutFieldsOf(fields.getState());
  const store = createFieldLayoutStore({
    stored: saved ?? tableFieldLayout(openedTable),
    cards: fieldLayoutCards(openedTable, saved),
    fields: fieldsNow,
    editable: canEdit,
  });
  const isDirty = () => fieldLayoutChanged(store.getState(), fieldsNow());
  const piece = () => fieldLayoutPiece(store.getState(), fieldsNow(), sentTokenOf(fields.getState()));

  return {
    store,
    tableId: openedTable.id,
    stores: [store, fields],
    piece,
    dirty: isDirty,
    blocker: () => fieldLayoutBlocker(store.getState(), fieldsNow()),
    editable: canEdit,
    // The check is needed here, because `piece` does not look at `isDirty` itself.
    write(body) {
      if (isDirty()) Object.assign(body, piece());
    },
  };
}
