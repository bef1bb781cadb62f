/*
 * Fits the shared field list part into the save of a view. The list puts its own change under
 * `table` in the body, but only while it is dirty, so the presence of `table` tells whether fields
 * were edited.
 */
import type { ViewPick } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { createFieldListPart, type FieldListPart } from '../../custom-table/table-edit/field-list-part';
import type { Observable } from '../../shared/use-value-from-stores';
import type { ViewPicks } from './view-basic-part';
import type { ViewBoxBasis } from './view-box-basis';

/** 資料表欄位 in the settings of a view. */
export interface FieldsPart extends FieldListPart<ViewBody> {
  write(body: ViewBody): void;
  rereads(body: ViewBody): boolean;
}

export function createFieldsPart(
  basis: Pick<ViewBoxBasis, 'fields' | 'canEditFields'> & {
    live: Observable;
    openedView: Pick<TableView, 'id'> | null;
  },
  picks: Pick<ViewPicks, 'keepsOwn'> | null = null,
): FieldsPart {
  const { fields, live, openedView, canEditFields } = basis;
  const part = createFieldListPart<ViewBody>({
    fields,
    live,
    mayEdit: canEditFields,
    // Both conditions must hold: the pick belongs to the opened view, and `picks` wants to keep
    // it. Without `picks` the answer is false.
    keeps: (pick: ViewPick) => pick.view_id === openedView?.id && !!picks?.keepsOwn?.(pick),
  });
  return {
    ...part,
    write(body) {
      if (part.dirty()) body.table = part.piece();
    },
    rereads: ({ table }) => table !== undefined,
  };
}
