/*
 * Adapts one continuous list of batches to the interface that the grid uses for its rows. Taking a
 * row off also corrects the row count.
 */
import {
  createRowBatches,
  type RowBatches,
  type RowBatchesParts,
} from '../../custom-data/rows-list/row-batches';
import type { GridRowsSource } from './rows-source';

/** The rows of the grid as one list. */
export function createGridRows(
  parts: Pick<RowBatchesParts, 'read' | 'readFirstAgain' | 'inUse'>,
): GridRowsSource {
  // A created row goes to the top.
  const batches = createRowBatches({ ...parts, positionOfCreated: () => 0 });
  return {
    list: batches.store,
    read: batches.readFirst,
    readNext: batches.readNext,
    retry: batches.retry,
    replace: batches.replace,
    created: batches.addCreated,
    takeOff: (rowId, send) => takeOffFrom(batches, rowId, send),
    forget: batches.forget,
    forgetCount: () => batches.store.setState({ rowCount: null }),
  };
}

export const takeOffFrom = (
  batches: RowBatches,
  rowId: string,
  send: () => Promise<unknown>,
): Promise<void> =>
  batches.change(async () => {
    // If this rejects, the row and the count stay unchanged.
    await send();
    const { rows, rowCount } = batches.store.getState();
    batches.remove(rowId);
    // The count drops only if a loaded row really left: 100 rows become 99, and a count of 250
    // becomes 249.
    const isShorter = batches.store.getState().rows.length < rows.length;
    if (isShorter && rowCount !== null) batches.store.setState({ rowCount: rowCount - 1 });
  });
