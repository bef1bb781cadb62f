import {
  fieldListChangeRows,
  type KeepsPick,
} from '@velmora/core/custom-table/field-editor/field-change-rows';
import {
  fieldListIsChanged,
  fieldListIsIncomplete,
  fieldListPiece,
} from '@velmora/core/custom-table/field-editor/field-list';
import type { TableEditPart } from '@velmora/core/custom-table/table-edit/table-edit-save';
import type { FieldChangeQuestion } from '../field-editor/field-change-question';
import type { FieldListStore } from '../field-editor/field-list-store';

export interface FieldListPartSource {
  list: FieldListStore;
  question: FieldChangeQuestion;
  /** False while the table is not read. */
  mayEdit(): boolean;
  keeps?: KeepsPick;
}

/** 資料表欄位 as a part of the box's save, which first asks about the values that it clears. */
export const fieldListPart = ({ list, question, mayEdit, keeps }: FieldListPartSource): TableEditPart => ({
  editable: mayEdit,
  changed: () => fieldListIsChanged(list.getState()),
  piece: () => fieldListPiece(list.getState()),
  incomplete: () => fieldListIsIncomplete(list.getState()),
  step: () => question.getState().ask(fieldListChangeRows(list.getState(), keeps)),
});
