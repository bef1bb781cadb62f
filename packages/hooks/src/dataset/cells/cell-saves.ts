import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { RowPatch } from '@velmora/core/custom-data/row/row-patch';
import { type RowSaveOptions, saveFieldValues, updateRow } from '@velmora/core/custom-data/row/row-requests';
import { ROW_GONE } from '@velmora/core/custom-data/row/row-save-hints';
import { lostWordsLine, refusedEditLine } from '@velmora/core/custom-data/row/row-save-warnings';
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
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { UnsavedRows } from '../../custom-data/unsaved-rows/unsaved-rows';
import type { RefusedWords } from './cell-edit';

interface CellChange {
  columnId: string;
  /** The field when the value was entered. A colleague may have removed it or changed its type since. */
  field?: CustomTableField;
  storedIn: (row: CustomDataRow) => unknown;
  value: unknown;
  patch: RowPatch;
}

/** A request for a change. `shown` is the value that the cell had before. */
type Send = (view: ViewRef | null, shown: unknown, options: RowSaveOptions) => Promise<CustomDataRow>;

export interface CellSavesParts {
  http: HttpClient;
  unsaved: UnsavedRows;
  /** The shown view, which the save request contains. */
  shownView(): ViewRef | null;
  columns(): readonly GridColumn[];
  errorLine: { saveFailed(reason?: string | null): void; saveSucceeded(): void };
  /** Keeps typed text that could not be saved, until its cell is opened again. */
  keepWords(refused: RefusedWords): void;
  /** Lets the person copy typed text that the cell would not show again. */
  offerWords(title: string, words: string): void;
  warn(words: string): void;
}

/** Saves changes that are made directly in the grid. A value that the cell already shows is not sent. */
export interface CellSaves extends Pick<CellSavesParts, 'unsaved'> {
  /** By cell name, how often the old value was restored because the cell must not be empty. */
  store: StoreApi<{ resets: ReadonlyMap<string, number> }>;
  /** `field` is the field when the cell was drawn, because the table may have changed since. */
  cell(row: CustomDataRow, fieldId: number, value: unknown, field?: CustomTableField): void;
  title(row: CustomDataRow, title: string): void;
  /** Called when the person leaves the page, after which no cell shows what the site has refused. */
  leave(): void;
}

const isSame = (one: unknown, other: unknown) => holdsSameData(one ?? null, other ?? null);
const withoutEntriesOf = (before: unknown, now: unknown): unknown[] => {
  const old = listValueOf(before);
  return listValueOf(now).filter((entry) => !old.includes(entry));
};

export function createCellSaves(parts: CellSavesParts): CellSaves {
  const { http, unsaved, shownView, columns, errorLine, keepWords, offerWords, warn } = parts;
  const store = createStore(() => ({ resets: new Map<string, number>() }));
  /** The cell to which the shown error belongs. */
  let failedCell: string | null = null;
  let hasLeft = false;

  const putBack = (name: string) =>
    store.setState(({ resets }) => ({ resets: new Map(resets).set(name, (resets.get(name) ?? 0) + 1) }));

  const save = (row: CustomDataRow, change: CellChange, send: Send) =>
    // If the window is closed before the text is saved or kept in its cell, the person is asked first.
    void pageUnsavedWork.untilSaved(saveOrKeep(row, change, send));

  const saveOrKeep = async (row: CustomDataRow, change: CellChange, send: Send): Promise<void> => {
    const { columnId, field, storedIn, value, patch } = change;
    const name = cellName(row.id, columnId);
    const shown = storedIn(unsaved.shown(row));
    if (isSame(shown, value)) return;
    const required = requiredColumnOf(columns(), columnId);
    if (required && !cellIsFilled(required.field, value)) {
      putBack(name);
      return warn(requiredEmptyWords(required.name));
    }

    const columnNow = () => columns().find(({ id }) => id === columnId);
    const label = columnNow()?.label ?? field?.name ?? '';
    const isList = field !== undefined && holdsMany(field);
    const error: unknown = await unsaved
      .save(row.id, patch, () => send(shownView(), shown, { isPatient: true }))
      .then(
        () => null,
        (reason: unknown) => reason,
      );
    if (error === null) {
      if (failedCell === name) errorLine.saveSucceeded();
      return;
    }

    failedCell = name;
    const status = failureOf(error)?.status;
    const entered = isList ? withoutEntriesOf(shown, value) : value;
    const words = field ? typedWordsOf(field, entered) : String(value);
    const offer = () => offerWords(lostWordsLine(label), words);
    // The cell cannot show the text again if its type has changed, or if the field has several values,
    // because that input always opens empty.
    const isElsewhere =
      hasLeft || status === 404 || isList || (field && columnNow()?.field?.type !== field.type);
    if (words && isElsewhere) offer();
    else if (hasLeft) warn(lostWordsLine(label));
    // If the cell now shows something else, the person has entered it since.
    else if (words && isSame(storedIn(unsaved.shown(row)), storedIn(row)))
      keepWords({ name, over: oneValueOf(shown), words, offer });

    const reason = errorMessage(error, '') || null;
    if (status === 404) errorLine.saveFailed(refusedEditLine(label, ROW_GONE));
    else if (status === 422) errorLine.saveFailed(refusedEditLine(label, reason));
    else errorLine.saveFailed(mayHaveBeenDone(error) ? reason : null);
  };

  return {
    unsaved,
    store,
    leave: () => void (hasLeft = true),
    cell(
      row,
      fieldId,
      value,
      field = columns().find(({ id }) => id === String(fieldId))?.field ?? undefined,
    ) {
      const values = { [fieldId]: value };
      const storedIn = ({ field_values: held }: CustomDataRow) => held[fieldId];
      const patch = { field_values: values, former: { [fieldId]: storedIn(unsaved.shown(row)) } };
      const change = { columnId: String(fieldId), field, storedIn, value, patch };
      save(row, change, (view, shown, options) => {
        const changedFrom = field && holdsMany(field) ? { [fieldId]: shown ?? null } : {};
        return saveFieldValues(http, row.id, values, null, view, changedFrom, options);
      });
    },
    title(row, title) {
      const storedIn = (held: CustomDataRow) => held.title ?? '';
      const change = { columnId: TITLE_COLUMN, storedIn, value: title, patch: { title } };
      save(row, change, (view, _, options) => updateRow(http, row.id, { title }, null, view, options));
    },
  };
}

/** Use it as the React key of a cell's content, so that it is mounted again when its old value was restored. */
export const useCellResetCount = (
  { store }: Pick<CellSaves, 'store'>,
  rowId: string,
  columnId: string,
): number => {
  const name = cellName(rowId, columnId);
  return useStore(store, ({ resets }) => resets.get(name) ?? 0);
};
