/*
 * Connects an editable field list to the shared save of a settings dialog. The part tells whether
 * the list was changed, what blocks the save and what to send, each depending on the right to
 * edit. If values would be lost, `asks` keeps the body and shows the rows through `losses`. Then
 * `confirm` hands that body back, while `cancel` only takes the question away.
 */
import {
  fieldListChangeRows,
  type FieldChangeRow,
  type KeepsPick,
} from '@velmora/core/custom-table/field-editor/field-change-rows';
import {
  fieldListIsChanged,
  fieldListIsIncomplete,
  heldFormulaLine,
} from '@velmora/core/custom-table/field-editor/field-list';
import type { TablePart } from '@velmora/core/custom-table/table/table-endpoints';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { Observable } from '../../shared/use-value-from-stores';
import type { BoxPart } from '../../table-view/settings-box/box-part';
import type { BoxSaveStep } from '../../table-view/settings-box/box-save';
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
  /** The values that would be lost, while the save waits for the person's answer. */
  losses: StoreApi<{ rows: readonly FieldChangeRow[] | null }>;
  step: BoxSaveStep<Body>;
  piece(): TablePart;
}

export function createFieldListPart<Body>(source: FieldListPartSource): FieldListPart<Body> {
  const { fields, mayEdit, live, keeps } = source;
  const losses: FieldListPart<Body>['losses'] = createStore(() => ({ rows: null }));
  const isDirty = () => mayEdit() && fieldListIsChanged(fields.getState());
  // The body that waits for an answer. `asks` replaces it before each question, so one left over
  // from a cancelled save is not returned for a later one.
  let held: Body | null = null;

  return {
    losses,
    stores: [fields, live],
    piece: () => addTypedChoicesAndCollect(fields),
    dirty: isDirty,
    blocker: () => (mayEdit() ? heldFormulaLine(fields.getState()) : null),
    incomplete: () => mayEdit() && fieldListIsIncomplete(fields.getState()),
    editable: mayEdit,
    step: {
      asks(body) {
        // An unchanged list, or one that may not be edited, gives no rows and so no question.
        const rows = isDirty() ? fieldListChangeRows(fields.getState(), keeps) : [];
        if (rows.length === 0) return false;
        held = body;
        losses.setState({ rows });
        return true;
      },
      confirm() {
        losses.setState({ rows: null });
        return held;
      },
      cancel: () => losses.setState({ rows: null }),
    },
  };
}
