import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { readRow, saveFieldValues, updateRow } from '@velmora/core/custom-data/row/row-requests';
import { refusedStepLine } from '@velmora/core/custom-data/row/refused-step-line';
import { ROW_GONE } from '@velmora/core/custom-data/row/row-save-hints';
import { lostWordsLine, refusedEditLine } from '@velmora/core/custom-data/row-saves/row-save-warnings';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { holdsMany } from '@velmora/core/custom-table/field-editor/field-type-changes';
import { cellIsFilled } from '@velmora/core/custom-table/field-input/cell-is-filled';
import { listValueOf, oneValueOf, typedWordsOf } from '@velmora/core/custom-table/field-input/typed-values';
import { requiredColumnOf, TITLE_COLUMN, type GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import { requiredEmptyWords } from '@velmora/core/dataset/grid-words';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { errorMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf, isNetworkFailure, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { createListeners, type Listeners } from '@velmora/core/async/listeners';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { DatasetRows } from '../rows/dataset-rows';
import type { RefusedWords } from './cell-edit';

const UNSURE = Symbol('unsure');

interface CellChange {
  columnId: string;
  /** The field when the value was entered. A colleague may have removed it or changed its type since. */
  field?: CustomTableField;
  storedIn: (row: CustomDataRow) => unknown;
  value: unknown;
}

interface SentValue {
  value: unknown;
}

interface UnsureSave {
  error: unknown;
  /** The typed text that is being saved. */
  words: string;
  end(): void;
  /** Shows the stored value again. */
  giveUp(): void;
}

export interface CellSavesState {
  /** By cell name, the values that are being saved. The cells show them until then. */
  sent: ReadonlyMap<string, SentValue>;
  /** By cell name, how often the old value was restored because the cell must not be empty. */
  resets: ReadonlyMap<string, number>;
  /** Saves during which the connection was lost. Their cells show the new value until the site can be asked. */
  unsure: readonly UnsureSave[];
}

/**
 * The saves of all visits on the page. A save may take longer than the visit in which it began, and the next visit then
 * shows its value too.
 */
export interface PageCellSaves {
  store: StoreApi<CellSavesState>;
  /** Called with each row as it is after a save. */
  saved: Listeners<[CustomDataRow]>;
  /** Sends the saves of one row in the order in which they were made. */
  perRow: ReturnType<typeof createOneAfterAnother<string>>;
}

export const createPageCellSaves = (): PageCellSaves => ({
  store: createStore<CellSavesState>(() => ({ sent: new Map(), resets: new Map(), unsure: [] })),
  saved: createListeners(),
  perRow: createOneAfterAnother(),
});

export interface CellSavesParts {
  http: HttpClient;
  ofPage: PageCellSaves;
  rows: Pick<DatasetRows, 'sending'>;
  /** The shown view, which the save request contains. */
  shownView(): ViewRef | null;
  columns(): readonly GridColumn[];
  errorLine: { saveFailed(reason?: string | null): void; saveSucceeded(): void };
  /** Keeps typed text that could not be saved, until its cell is opened again. */
  keepWords(refused: RefusedWords): void;
  /** Lets the person copy typed text that the cell would not show again. */
  offerWords(title: string, words: string): void;
  warn(words: string): void;
  isOnline(): boolean;
}

/** Saves changes that are made directly in the grid. A value that the cell already shows is not sent. */
export interface CellSaves {
  store: StoreApi<CellSavesState>;
  /** Calls the listener with each row as it is after a save, also if that began in an earlier visit. */
  onSaved: PageCellSaves['saved']['on'];
  /** `field` is the field when the cell was drawn, because the table may have changed since. */
  cell(row: CustomDataRow, fieldId: number, value: unknown, field?: CustomTableField): void;
  title(row: CustomDataRow, title: string): void;
  /** Finishes the saves during which the connection was lost. */
  backOnline(): void;
  /** Called when the person leaves the page. Reports saves that can no longer be finished. */
  leave(): void;
}

const withoutEntriesOf = (before: unknown, now: unknown): unknown[] => {
  const old = listValueOf(before);
  return listValueOf(now).filter((entry) => !old.includes(entry));
};

export function createCellSaves(parts: CellSavesParts): CellSaves {
  const { http, rows, shownView, columns, errorLine, keepWords, offerWords, warn, isOnline } = parts;
  const { store, saved, perRow } = parts.ofPage;
  /** The cell to which the shown error belongs. */
  let failedCell: string | null = null;
  let hasLeft = false;

  const setSent = (name: string, sent: SentValue | null) => {
    const next = new Map(store.getState().sent);
    if (sent) next.set(name, sent);
    else next.delete(name);
    store.setState({ sent: next });
  };
  const tellUnsure = (error: unknown, words: string) =>
    words ? offerWords(refusedStepLine(error), words) : warn(refusedStepLine(error));
  const putBack = (name: string) => {
    const { resets } = store.getState();
    store.setState({ resets: new Map(resets).set(name, (resets.get(name) ?? 0) + 1) });
  };

  const save = (
    row: CustomDataRow,
    { columnId, field, storedIn, value }: CellChange,
    send: (view: ViewRef | null, shown: unknown) => Promise<CustomDataRow>,
  ) => {
    const name = cellName(row.id, columnId);
    const isShown = (held: unknown) => holdsSameData(held ?? null, value ?? null);
    const shown = store.getState().sent.get(name) ?? { value: storedIn(row) };
    if (isShown(shown.value)) return;

    const required = requiredColumnOf(columns(), columnId);
    if (required && !cellIsFilled(required.field, value)) {
      putBack(name);
      return warn(requiredEmptyWords(required.name));
    }

    const view = shownView();
    const columnNow = () => columns().find(({ id }) => id === columnId);
    const label = columnNow()?.label ?? field?.name ?? '';
    /** Whether the text could be entered again in the same column. */
    const isSameColumn = () => !field || columnNow()?.field?.type === field.type;
    const sent = { value };
    setSent(name, sent);
    const isList = field !== undefined && holdsMany(field);
    const entered = isList ? withoutEntriesOf(shown.value, value) : value;
    const words = field ? typedWordsOf(field, entered) : String(value);
    const readAfter = async (error: unknown): Promise<CustomDataRow | typeof UNSURE | null> => {
      // If the response was lost, the site may have saved the value.
      const fresh = await readRow(http, row.id, view).catch(() => null);
      if (!isOnline() && isNetworkFailure(error)) {
        // Offline, `fresh` comes from this device and does not tell whether the site has saved the value. That is found
        // out when the connection returns.
        if (hasLeft) {
          tellUnsure(error, words);
          return null;
        }
        const end = () => void rows.sending(() => perRow(() => endUnsure(error), row.id));
        const giveUp = () => settle(null);
        store.setState(({ unsure }) => ({ unsure: [...unsure, { error, words, end, giveUp }] }));
        return UNSURE;
      }
      if (fresh && isShown(storedIn(fresh))) return fresh;
      const status = failureOf(error)?.status;
      const reason = errorMessage(error, '') || null;
      const isUnsure = !fresh && mayHaveBeenDone(error);
      failedCell = name;
      const isGone = status === 404 && !fresh;
      // Lets the person copy the text if its cell cannot show it again. A field with several values never can, because
      // its input always opens empty.
      const offer = () => offerWords(lostWordsLine(label), words);
      if (words && (hasLeft || isGone || isList || !isSameColumn())) offer();
      else if (hasLeft) warn(lostWordsLine(label));
      // If `sent` was replaced, the person has already entered something else in the cell, so the refused text is not
      // kept.
      else if (words && store.getState().sent.get(name) === sent)
        keepWords({ name, over: oneValueOf(shown.value), words, offer });
      if (isGone) errorLine.saveFailed(refusedEditLine(label, ROW_GONE));
      else if (isUnsure) errorLine.saveFailed(reason);
      else errorLine.saveFailed(status === 422 ? refusedEditLine(label, reason) : null);
      return fresh;
    };
    const settle = (fresh: CustomDataRow | typeof UNSURE | null) => {
      if (fresh === UNSURE) return;
      if (fresh) saved.tell(fresh);
      if (store.getState().sent.get(name) === sent) setSent(name, null);
    };
    const sendInTurn = async () =>
      settle(
        await send(view, shown.value).then((fresh) => {
          if (failedCell === name) {
            failedCell = null;
            errorLine.saveSucceeded();
          }
          return fresh;
        }, readAfter),
      );
    const endUnsure = async (error: unknown) => {
      const held = await readRow(http, row.id, view).catch(() => null);
      // Only sent again if the site still has the old value, so that a colleague's value is not overwritten.
      const isAsBefore = held && holdsSameData(storedIn(held) ?? null, shown.value ?? null);
      return isAsBefore ? sendInTurn() : settle(await readAfter(error));
    };
    void rows.sending(() => perRow(sendInTurn, row.id));
  };

  const takeUnsure = () => {
    const { unsure } = store.getState();
    store.setState({ unsure: [] });
    return unsure;
  };

  return {
    store,
    onSaved: saved.on,
    backOnline() {
      for (const { end } of takeUnsure()) end();
    },
    leave() {
      hasLeft = true;
      const unsure = takeUnsure();
      for (const { giveUp } of unsure) giveUp();
      const words = unsure.map((save) => save.words).filter(Boolean);
      if (unsure[0]) tellUnsure(unsure[0].error, words.join('\n'));
    },
    cell(
      row,
      fieldId,
      value,
      field = columns().find(({ id }) => id === String(fieldId))?.field ?? undefined,
    ) {
      const storedIn = ({ field_values: values }: CustomDataRow) => values[fieldId];
      save(row, { columnId: String(fieldId), field, storedIn, value }, (view, shown) =>
        saveFieldValues(http, row.id, { [fieldId]: value }, null, view, {
          ...(field && holdsMany(field) && { [fieldId]: shown ?? null }),
        }),
      );
    },
    title(row, title) {
      const storedIn = (held: CustomDataRow) => held.title ?? '';
      save(row, { columnId: TITLE_COLUMN, storedIn, value: title }, (view) =>
        updateRow(http, row.id, { title }, null, view),
      );
    },
  };
}

/** The value that a cell shows: the one that is being saved, or that of the row. */
export const useCellValue = (
  { store }: Pick<CellSaves, 'store'>,
  rowId: string,
  columnId: string,
  stored: unknown,
): unknown => {
  const name = cellName(rowId, columnId);
  const sent = useStore(store, (state) => state.sent.get(name));
  return sent ? sent.value : stored;
};

/** Use it as the React key of a cell's content, so that it is mounted again when its old value was restored. */
export const useCellResetCount = (
  { store }: Pick<CellSaves, 'store'>,
  rowId: string,
  columnId: string,
): number => {
  const name = cellName(rowId, columnId);
  return useStore(store, ({ resets }) => resets.get(name) ?? 0);
};
