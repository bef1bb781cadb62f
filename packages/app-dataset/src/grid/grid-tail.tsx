import { ListEnd } from '@velmora/app-shared/layout/list-end';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { LINE_CLASS } from './grid-looks';
import { BATCH_SKELETON_LINE_COUNT, SkeletonLines } from './line/skeleton-lines';
import type { GridHandlers, GridRows, LineLayout } from './row-grid-props';

interface GridTailProps extends Pick<GridRows, 'tail'>, Pick<LineLayout, 'columns' | 'looks'> {
  /** Changes with each batch that landed. */
  rowsHeld: number;
  handlers: Pick<GridHandlers, 'onMore' | 'onRetry'>;
}

/** What stands below the last line. */
export function GridTail({ tail, rowsHeld, columns, looks, handlers }: GridTailProps) {
  const columnCount = columns.length + 1;
  switch (tail) {
    case 'reading':
      return (
        <SkeletonLines
          columns={columns}
          looks={looks}
          count={BATCH_SKELETON_LINE_COUNT}
          data-test="row-batch-skeleton"
        />
      );
    case 'failed':
      return (
        <tr data-test="row-batch-failed" className={LINE_CLASS}>
          <td colSpan={columnCount} className="border-b border-line p-0">
            <div className="sticky left-0 flex w-fit items-center gap-3 px-2.5 py-1.5">
              <StatusText tone="error">{GRID_WORDS.readFailed}</StatusText>
              <Button variant="outline" size="toolbar" onClick={handlers.onRetry}>
                {GRID_WORDS.retry}
              </Button>
            </div>
          </td>
        </tr>
      );
    case 'more':
      return (
        <tr>
          <td colSpan={columnCount} className="p-0">
            <ListEnd onReached={handlers.onMore} landed={rowsHeld} />
          </td>
        </tr>
      );
    case 'waiting':
    case 'ended':
      return null;
  }
}
