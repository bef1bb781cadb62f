import { readRowBatch } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import { rowIsTicked, selectedCount, selectionBody } from '@velmora/core/dataset/selection/row-selection';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { StoreApi } from 'zustand/vanilla';
import type { ListInUse } from '../../list-in-use/list-in-use';
import { asksForSameRows, type GridQuestion } from '../rows/grid-question';
import type { DatasetRows } from '../rows/dataset-rows';
import { createBulkChangeSender, type BulkChangeSender, type BulkSelection } from './bulk-change-sender';
import { createBulkQuestionStore, type BulkQuestionState } from './bulk-question-store';
import { createBulkProgressStore, type BulkProgressStore } from './bulk-progress-store';
import { createRowSelectionStore, type RowSelectionStore } from './row-selection-store';

export interface DatasetBulkParts {
  http: HttpClient;
  rows: Pick<DatasetRows, 'store' | 'rereadLoaded' | 'isCounted'>;
  inUse: Pick<ListInUse, 'release'>;
}

export interface DatasetBulk {
  selection: RowSelectionStore;
  /** Returns what is selected now, for a question about it. Null if nothing can be changed. */
  picked(): BulkSelection | null;
  sender: BulkChangeSender;
  question: StoreApi<BulkQuestionState>;
  progress: BulkProgressStore;
  /** Must be called when the grid requests rows. */
  onAsked(question: GridQuestion | null): void;
  /** Must be called when the rows of the last request are shown. */
  onAnswered(): void;
  onTakenOff(rowId: string): void;
  onCreated(rowId: string): void;
}

/**
 * The selected rows and the actions for all of them. Nobody may change rows that they did not see counted. So a
 * selection belongs to one view, Row State, filter and search, "all matching rows" can only be used when the newest
 * request has its response, and a question is about the rows that were selected when it was opened.
 */
export function createDatasetBulk({ http, rows, inUse }: DatasetBulkParts): DatasetBulk {
  const selection = createRowSelectionStore();
  let asked: GridQuestion | null = null;
  let answered: GridQuestion | null = null;

  /**
   * The number of deselected rows that the number of matching rows does not include, because others have changed them. It
   * is only certain if none of them can be among the rows that are not loaded.
   */
  const missing = () => {
    const { selection: value } = selection.getState();
    if (value.kind === 'ticked' || value.except.size === 0) return { number: 0, isCertain: true };
    const { rows: loaded, rowCount } = rows.store.getState();
    const isDeselected = ({ id }: { id: string }) => value.except.has(id);
    const number = value.except.size - loaded.filter(isDeselected).filter(rows.isCounted).length;
    return { number, isCertain: number === 0 || loaded.filter(rows.isCounted).length === rowCount };
  };
  const count = () => {
    const { rowCount } = rows.store.getState();
    const isKnown = rowCount !== null && asksForSameRows(asked, answered);
    selection.getState().setRowCount(isKnown ? rowCount + missing().number : null);
  };
  rows.store.subscribe(count);
  selection.subscribe((state, before) => {
    if (state.selection !== before.selection) count();
  });

  const picked = (): BulkSelection | null => {
    const { selection: value, rowCount } = selection.getState();
    const count = selectedCount(value, rowCount);
    if (!answered || !count) return null;
    const { viewId, view, filter, search } = answered;
    const { number, isCertain } = missing();
    const recount = async () => {
      const query = { grid: 'rows', filter, search } as const;
      const now = await readRowBatch(http, view, { dataset_view: viewId }, query);
      if (now.rowCount === null) return null;
      const isWhole = now.rows.length === now.rowCount;
      return isWhole
        ? now.rows.filter(({ id }) => rowIsTicked(value, id)).length
        : selectedCount(value, now.rowCount + number);
    };
    return {
      viewId,
      body: selectionBody(value, { view, filter, search }),
      count,
      isCertain,
      ...(value.kind === 'matching' && { recount }),
    };
  };
  const progress = createBulkProgressStore();
  const sender = createBulkChangeSender({
    http,
    progress,
    onStarted: inUse.release,
    onRefused: () => void rows.rereadLoaded(),
  });

  return {
    selection,
    picked,
    sender,
    question: createBulkQuestionStore(picked, sender),
    progress,

    onAsked(question) {
      if (!asksForSameRows(question, asked)) selection.getState().clear();
      asked = question;
      count();
    },
    onAnswered() {
      // Until now, the rows of the previous filters were shown, and the person may have selected some of them.
      if (!asksForSameRows(asked, answered)) selection.getState().clear();
      answered = asked;
      forgetRowsThatLeft(selection, rows);
      count();
    },
    onTakenOff: (rowId) => selection.getState().forget([rowId]),
    onCreated: (rowId) => selection.getState().leaveOut(rowId),
  };
}

/** If the whole list is loaded and a selected row is missing, somebody else has removed it. */
function forgetRowsThatLeft(selection: RowSelectionStore, { store }: DatasetBulkParts['rows']): void {
  const { rows, rowCount } = store.getState();
  const { selection: value, forget } = selection.getState();
  const named = value.kind === 'ticked' ? value.ids : value.except;
  if (named.size === 0 || rows.length !== rowCount) return;
  const loadedIds = new Set(rows.map(({ id }) => id));
  forget([...named].filter((id) => !loadedIds.has(id)));
}
