import type { BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith } from '@velmora/core/custom-data/row/row-patch';
import { editTimeOf } from '@velmora/core/custom-data/row/row-age';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { oneValueOf, typedWordsOf } from '@velmora/core/custom-table/field-input/typed-values';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';
import { cellName } from '@velmora/core/dataset/grid/cell-name';
import { storedValueOf } from '@velmora/core/dataset/grid/cell-rules';
import { cutText } from '@velmora/core/text/cut-text';
import { type OverwrittenTextWatch, watchForOverwrittenText } from '../../shared/overwritten-text';
import type { DatasetStores } from '../dataset-stores';

/** Names the column of the cell, and also the row, unless the cell is the title of the row. */
const labelOf = ({ field, label }: GridColumn, row: BoxRow): string =>
  field ? `「${cutText(rowLabel(row), 20, '…')}」的「${label}」` : `「${label}」`;

const wordsOf = ({ field }: GridColumn, value: unknown): string =>
  field ? typedWordsOf(field, value) : oneValueOf(value);

/**
 * Notices if somebody else types in the same cell at the same time. `tell` gets the cell, its label, the lost text
 * and the one that was kept. Returns the function that stops it.
 */
export function watchCells(
  {
    cellEdit,
    cellSaves,
    rows,
    rowBox,
    picked,
  }: Pick<DatasetStores, 'cellEdit' | 'cellSaves' | 'rows' | 'rowBox' | 'picked'>,
  tell: (cell: string, label: string, lost: string, kept: string) => void,
): () => void {
  const watches = new Map<string, OverwrittenTextWatch>();
  /** By cell name, the text that the site had while another one was being saved. */
  const underSave = new Map<string, { stored: string; at: number }>();

  function follow(): void {
    const { open, hasNewWords } = cellEdit.getState();
    const { outsideDialogs: sent } = cellSaves.unsaved.store.getState();
    if (!open && sent.size + watches.size === 0) return;
    const { row: rowInDialog } = rowBox.store.getState();
    for (const row of rows.store.getState().rows)
      for (const column of picked().columns) {
        const name = cellName(row.id, column.id);
        // The dialog of a row has a watch of its own. What the person types or restores there is not by somebody else.
        if (row.id === rowInDialog?.id) {
          watches.delete(name);
          continue;
        }
        const stored = wordsOf(column, storedValueOf(column, row));
        const shown = wordsOf(column, storedValueOf(column, rowWith(row, sent.get(row.id))));
        const isOpen = open?.name === name;
        if (!isOpen && shown === stored && !watches.has(name)) continue;

        const watch =
          watches.get(name) ??
          watchForOverwrittenText(stored, (...texts) => tell(name, labelOf(column, row), ...texts));
        watches.set(name, watch);
        // It is not known yet whether this text will be saved.
        if (isOpen && hasNewWords()) continue;
        const at = editTimeOf(row);
        if (shown !== stored) {
          watch.beforeSave(shown);
          // Only the end of the save shows which of the texts is kept.
          underSave.set(name, { stored, at });
          continue;
        }
        const before = underSave.get(name);
        underSave.delete(name);
        if (before && before.stored !== stored) watch.afterRead(before.stored, before.at, stored);
        watch.afterRead(stored, at, null);
      }
  }

  const stops = [
    rowBox.store.subscribe(follow),
    rows.store.subscribe((state, before) => {
      if (state.rows !== before.rows) follow();
    }),
    cellSaves.unsaved.store.subscribe((state, before) => {
      if (state.outsideDialogs !== before.outsideDialogs) follow();
    }),
    // Closing an input need not be followed here, because its text is saved directly afterwards.
    cellEdit.subscribe(({ open }, before) => {
      if (open && open.name !== before.open?.name) follow();
    }),
  ];
  return () => stops.forEach((stop) => stop());
}
