import { fieldListChangeRows } from '@velmora/core/custom-table/field-editor/field-change-rows';
import {
  fieldListIsChanged,
  fieldListIsIncomplete,
  fieldListPiece,
} from '@velmora/core/custom-table/field-editor/field-list';
import type { ViewPick } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewBody } from '@velmora/core/table-view/view-endpoints';
import { writeTablePart } from '@velmora/core/table-view/view-save-body';
import {
  createFieldChangeQuestion,
  type FieldChangeQuestion,
} from '../../custom-table/field-editor/field-change-question';
import type { Observable } from '../../shared/use-stores-answer';
import type { BoxPart } from './box-part';
import type { BoxSaveStep } from './box-save';
import type { ViewPicks } from './view-basic-part';
import type { ViewBoxBasis } from './view-box-basis';

/** 資料表欄位 as a part of the save of a view's settings. */
export interface FieldsPart extends BoxPart {
  /** Its rows are drawn while the save waits. The answer goes through the box's save. */
  question: FieldChangeQuestion;
  step: BoxSaveStep<ViewBody>;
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
  const keeps = (pick: ViewPick) => pick.view_id === openedView?.id && !!picks?.keepsOwn?.(pick);
  const question = createFieldChangeQuestion();
  const isDirty = () => canEditFields() && fieldListIsChanged(fields.getState());
  const piece = () => fieldListPiece(fields.getState());
  let held: ViewBody | null = null;

  return {
    question,
    stores: [fields, live],
    piece,
    dirty: isDirty,
    blocker: () => null,
    incomplete: () => canEditFields() && fieldListIsIncomplete(fields.getState()),
    editable: canEditFields,
    step: {
      asks(body) {
        const rows = body.table ? fieldListChangeRows(fields.getState(), keeps) : [];
        if (rows.length === 0) return false;
        held = body;
        void question.getState().ask(rows);
        return true;
      },
      confirm() {
        question.getState().answer(true);
        return held;
      },
      cancel: () => question.getState().answer(false),
    },
    write(body) {
      if (isDirty()) writeTablePart(body, piece());
    },
    rereads: ({ table }) => table !== undefined,
  };
}
