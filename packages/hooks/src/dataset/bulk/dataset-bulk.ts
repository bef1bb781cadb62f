import { selectedCount, selectionBody } from '@velmora/core/dataset/selection/row-selection';
import type { HttpClient } from '@velmora/core/http/http-client';
import { asksForSameRows, type GridQuestion } from '../rows/grid-question';
import type { DatasetRows } from '../rows/dataset-rows';
import { createBulkChangeSender, type BulkChangeSender } from './bulk-change-sender';
import { createBulkProgressStore, type BulkProgressStore } from './bulk-progress-store';
import { createRowSelectionStore, type RowSelectionStore } from './row-selection-store';

export interface DatasetBulkParts {
  http: HttpClient;
  rows: Pick<DatasetRows, 'store' | 'rereadHeld'>;
}

export interface DatasetBulk {
  selection: RowSelectionStore;
  sender: BulkChangeSender;
  progress: BulkProgressStore;
  /** The grid sent a question. */
  onAsked(question: GridQuestion | null): void;
  /** The rows in hand are those of the question that was asked last. */
  onAnswered(): void;
  onTakenOff(rowId: string): void;
  onBorn(rowId: string): void;
}

/**
 * Ticked rows, and what is done to all of them at once. Nobody may change rows that they did not see counted: a selection
 * belongs to one view, Row State, filter and search, and rows that match count only while the newest question has an
 * answer.
 */
export function createDatasetBulk({ http, rows }: DatasetBulkParts): DatasetBulk {
  const selection = createRowSelectionStore();
  let asked: GridQuestion | null = null;
  let answered: GridQuestion | null = null;

  const count = () => {
    const { rowCount } = rows.store.getState();
    selection.getState().count(asksForSameRows(asked, answered) ? rowCount : null);
  };
  rows.store.subscribe((state, before) => {
    if (state.rowCount !== before.rowCount) count();
  });

  const selected = () => {
    const { selection: value, rowCount } = selection.getState();
    if (!answered || !selectedCount(value, rowCount)) return null;
    const { viewId, view, filter, search } = answered;
    return { viewId, body: selectionBody(value, { view, filter, search, rowCount: rowCount ?? 0 }) };
  };

  return {
    selection,
    sender: createBulkChangeSender({ http, selected, onRefused: () => void rows.rereadHeld() }),
    progress: createBulkProgressStore(),

    onAsked(question) {
      if (!asksForSameRows(question, asked)) selection.getState().clear();
      asked = question;
      count();
    },
    onAnswered() {
      // Until now the rows of the former filters stood there, and the person may have ticked some of them.
      if (!asksForSameRows(asked, answered)) selection.getState().clear();
      answered = asked;
      forgetRowsThatLeft(selection, rows);
      count();
    },
    onTakenOff: (rowId) => selection.getState().forget([rowId]),
    onBorn: (rowId) => selection.getState().leaveOut(rowId),
  };
}

/** Once the whole list is in hand, a ticked row that is missing from it was taken away by somebody else. */
function forgetRowsThatLeft(selection: RowSelectionStore, { store }: DatasetBulkParts['rows']): void {
  const { rows, rowCount } = store.getState();
  const { selection: value, forget } = selection.getState();
  const named = value.kind === 'ticked' ? value.ids : value.except;
  if (named.size === 0 || rows.length !== rowCount) return;
  const inHand = new Set(rows.map(({ id }) => id));
  forget([...named].filter((id) => !inHand.has(id)));
}
