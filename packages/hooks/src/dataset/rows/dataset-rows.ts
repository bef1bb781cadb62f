/*
 * Adds the changes made on this page to the shared row list and reports them to the rest of the
 * page. Each change goes to whatever `source()` returns at that moment, and the callbacks run
 * after the list was updated. `onChanged` is called only for rows of the shown table.
 */
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { createPageRows, type PageRows, type PageRowsParts } from '../../custom-data/rows-list/page-rows';
import type { RowsSource } from '../../custom-data/rows-list/rows-source';

export interface DatasetRowsParts extends Omit<PageRowsParts, 'failureLine' | 'shown'> {
  tableId(): string | null;
  /** Called when a row of the shown table was changed here. */
  onChanged(): void;
  /**
   * Called once the step has succeeded, even if the row was not loaded.
   */
  onTakenOff(rowId: string): void;
  onCreated(rowId: string): void;
}

/** The rows on the screen. */
export interface DatasetRows extends Omit<PageRows, 'source' | 'hasRead'> {
  change: {
    replace(fresh: CustomDataRow): void;
    created(fresh: CustomDataRow): void;
    /** Rejects if the site refuses. The row then stays where it is. */
    takeOff(rowId: string, step: (rowId: string) => Promise<unknown>): Promise<void>;
  };
  isCounted: RowsSource['isCounted'];
  forgetCount(): void;
}

export function createDatasetRows({ tableId, ...parts }: DatasetRowsParts): DatasetRows {
  const { source, ...rows } = createPageRows({
    ...parts,
    failureLine: () => GRID_WORDS.readFailed,
    // A list that was read to its end would hide a failed reread, so its tail is shown as failed.
    shown: ({ readFailed, tail }) => (readFailed && tail === 'ended' ? { tail: 'failed' } : {}),
  });
  const isShownHere = ({ custom_table_id: rowTable }: CustomDataRow) => rowTable === tableId();
  const reportChange = (row: CustomDataRow) => {
    if (isShownHere(row)) parts.onChanged();
  };
  const loadedRow = (rowId: string) => rows.store.getState().rows.find(({ id }) => id === rowId);

  return {
    ...rows,
    // Without a table nothing is requested.
    rereadLoaded: async () => (tableId() === null ? 'overtaken' : rows.rereadLoaded()),
    change: {
      replace(fresh) {
        const held = loadedRow(fresh.id);
        // When the response arrives, another view may be shown.
        if (!held && !isShownHere(fresh)) return;
        source().replace(fresh);
        // Reports the former copy if there is one. A row that was moved to another table still
        // counts as a change of the shown table.
        reportChange(held ?? fresh);
      },
      created(fresh) {
        // Must be determined before the row is added, otherwise no row would be new.
        const isNew = !loadedRow(fresh.id);
        source().created(fresh);
        if (isNew) parts.onCreated(fresh.id);
        reportChange(fresh);
      },
      async takeOff(rowId, step) {
        const row = loadedRow(rowId);
        const send = async () => {
          await step(rowId);
          source().remove(rowId);
        };
        // If no loaded list contains the row, the step is sent directly. If it rejects, nothing
        // below runs and the row stays.
        await (source().listWith(rowId)?.change(send) ?? send());
        parts.onTakenOff(rowId);
        if (row) reportChange(row);
        else void rows.rereadLoaded();
      },
    },
    isCounted: (row) => source().isCounted(row),
    forgetCount: () => source().forgetCount(),
  };
}
