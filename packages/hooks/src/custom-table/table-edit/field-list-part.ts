import {
  fieldListChangeRows,
  type KeepsPick,
} from '@velmora/core/custom-table/field-editor/field-change-rows';
import {
  fieldListIsChanged,
  fieldListIsIncomplete,
  heldFormulaLine,
} from '@velmora/core/custom-table/field-editor/field-list';
import type { TablePart } from '@velmora/core/custom-table/table/table-endpoints';
import type { Observable } from '../../shared/use-value-from-stores';
import type { BoxPart } from '../../table-view/settings-box/box-part';
import type { BoxSaveStep } from '../../table-view/settings-box/box-save';
import { createFieldChangeQuestion, type FieldChangeQuestion } from '../field-editor/field-change-question';
import { addTypedChoicesAndCollect, type FieldListStore } from '../field-editor/field-list-store';

export interface FieldListPartSource {
  fields: FieldListStore;
  mayEdit(): boolean;
  /** The store on which `mayEdit` depends. */
  live: Observable;
  keeps?: KeepsPick;
}

/** 資料表欄位 in a settings dialog. Before the save, the person is asked about values that would be deleted. */
export interface FieldListPart<Body> extends BoxPart {
  /** Its rows are shown while the save waits. The answer is passed to the save of the dialog. */
  question: FieldChangeQuestion;
  step: BoxSaveStep<Body>;
  piece(): TablePart;
}

export function createFieldListPart<Body>(source: FieldListPartSource): FieldListPart<Body> {
  const { fields, mayEdit, live, keeps } = source;
  const question = createFieldChangeQuestion();
  const isDirty = () => mayEdit() && fieldListIsChanged(fields.getState());
  let held: Body | null = null;

  return {
    question,
    stores: [fields, live],
    piece: () => addTypedChoicesAndCollect(fields),
    dirty: isDirty,
    blocker: () => (mayEdit() ? heldFormulaLine(fields.getState()) : null),
    incomplete: () => mayEdit() && fieldListIsIncomplete(fields.getState()),
    editable: mayEdit,
    step: {
      asks(body) {
        const rows = isDirty() ? fieldListChangeRows(fields.getState(), keeps) : [];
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
  };
}
