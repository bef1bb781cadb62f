/*
 * Draws one line for each pair of a row and a view, under a heading with the total. The caller
 * reads the batches: `lines` gets keys and goes through `useSteadyOrder` before it is drawn, and
 * `tail` decides what stands at the end, either a `ListEnd` that asks for the next batch or a
 * failure message with a retry. A press goes back up through `onSelect` with the row id, the title
 * and the view id, since the same row can stand there for several views.
 */
import { ListEnd } from '@velmora/app-shared/layout/list-end';
import type { UndatedLine } from '@velmora/core/calendar/calendar-requests';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { failedRead } from '@velmora/core/async/read';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { lineKey } from '@velmora/hooks/calendar/undated-list';
import { useSteadyOrder } from '@velmora/hooks/list-in-use/use-steady-order';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useMemo } from 'react';

export interface UndatedListProps {
  lines: readonly UndatedLine[];
  /** The length of the whole list, including lines that are not read yet. */
  count: number;
  tail: BatchTail;
  onMore: () => void;
  onRetry: () => void;
  views: readonly CalendarView[];
  onSelect: (rowId: string, title: string | null, viewId: string) => void;
}

/** The 未排程 list: the rows without a date, once for each view that would show them. */
export function UndatedList({ lines, count, tail, onMore, onRetry, views, onSelect }: UndatedListProps) {
  // The row id alone would repeat when two views show the same row, so each line gets an id from
  // `lineKey`. The memo keeps the same array until `lines` changes.
  const keyed = useMemo(() => lines.map((line) => ({ id: lineKey(line), line })), [lines]);
  // The rows must be drawn from `items`, not from `lines`, or the order that the hook returns is
  // lost. `props` belongs on the element around them.
  const { items, props } = useSteadyOrder(keyed);
  return (
    <section {...props} aria-label={CALENDAR_WORDS.undated} className="border-t border-line pt-3">
      <div className="flex items-center justify-between px-2 pb-1 text-xs text-muted">
        <h2>{CALENDAR_WORDS.undated}</h2>
        <span data-test="undated-count">{count}</span>
      </div>
      <TooltipBox options={{ placement: 'right', delay: [400, 0] }}>
        <div>
          {items.map(({ id, line }) => (
            <UndatedRow
              key={id}
              id={id}
              label={rowLabel(line)}
              viewName={views.find(({ id }) => id === line.viewId)?.name}
              onPress={() => onSelect(line.id, line.title, line.viewId)}
            />
          ))}
        </div>
      </TooltipBox>
      {tail === 'more' && <ListEnd onReached={onMore} batchKey={lines.length} />}
      {tail === 'failed' && (
        <ReadFailed
          read={failedRead(CALENDAR_WORDS.undatedFailed, onRetry)}
          againWords={CALENDAR_WORDS.retry}
          data-test="undated-batch-failed"
          className="px-2 py-1"
        />
      )}
    </section>
  );
}

interface UndatedRowProps {
  /**
   * The key from `lineKey`, which also becomes `data-row-id`. `onSelect` receives `line.id`
   * instead.
   */
  id: string;
  label: string;
  /**
   * Undefined if `views` has no view with the line's `viewId`. The second line of text is then
   * left out.
   */
  viewName: string | undefined;
  onPress: () => void;
}

const UndatedRow = ({ id, label, viewName, onPress }: UndatedRowProps) => (
  <button
    type="button"
    data-test="undated-row"
    data-row-id={id}
    data-tip={label}
    onClick={onPress}
    className="flex w-full cursor-pointer gap-2 rounded-md px-2 py-1.5 text-left text-sm transition-colors hover:bg-surface-hover"
  >
    <span aria-hidden className="mt-1.5 size-2 shrink-0 rounded-full bg-edge" />
    <span className="min-w-0 flex-1">
      <span className="block truncate">{label}</span>
      {viewName !== undefined && <span className="block truncate text-xs text-muted">{viewName}</span>}
    </span>
  </button>
);
