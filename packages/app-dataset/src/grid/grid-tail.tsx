/*
 * Draws what follows the last line, chosen by the state of the reading: placeholder lines during a
 * read, a message with a retry after a failure, or an end marker that asks for the next batch. The
 * message and the marker are table rows, so the component belongs inside a table section.
 */
import { ListEnd } from '@velmora/app-shared/layout/list-end';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { failedRead } from '@velmora/core/async/read';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { LINE_CLASS } from './grid-looks';
import type { ColumnPiece } from './columns/use-near-columns';
import { BATCH_SKELETON_LINE_COUNT, SkeletonLines } from './line/skeleton-lines';
import type { GridHandlers, GridRows, LineLayout } from './row-grid-props';

interface GridTailProps extends Pick<GridRows, 'tail'>, Pick<LineLayout, 'columns' | 'looks'> {
  pieces: readonly ColumnPiece[];
  /** Changes whenever more rows are read. */
  loadedRowCount: number;
  handlers: Pick<GridHandlers, 'onMore' | 'onRetry'>;
}

/** Shown below the last line. */
export function GridTail({ tail, loadedRowCount, columns, pieces, looks, handlers }: GridTailProps) {
  // One more than the columns, for the slack cell that ends a line: 5 columns give a span of 6.
  const columnCount = columns.length + 1;
  switch (tail) {
    case 'reading':
      return (
        <SkeletonLines
          pieces={pieces}
          looks={looks}
          count={BATCH_SKELETON_LINE_COUNT}
          data-test="row-batch-skeleton"
        />
      );
    case 'failed':
      return (
        <tr data-test="row-batch-failed" className={LINE_CLASS}>
          <td colSpan={columnCount} className="border-b border-line p-0">
            <ReadFailed
              read={failedRead(GRID_WORDS.readFailed, handlers.onRetry)}
              againWords={GRID_WORDS.retry}
              isSaidElsewhere
              className="sticky left-0 w-fit px-2.5 py-1.5"
            />
          </td>
        </tr>
      );
    // The row count identifies the batch. When 50 rows become 100, the key changes as well, which
    // tells the new end of the list from the previous one.
    case 'more':
      return (
        <tr>
          <td colSpan={columnCount} className="p-0">
            <ListEnd onReached={handlers.onMore} batchKey={loadedRowCount} />
          </td>
        </tr>
      );
    // Neither state draws a marker, so nothing here asks for more rows.
    case 'waiting':
    case 'ended':
      return null;
  }
}
