import { formatFullTime, formatRelativeTime } from '@velmora/core/time/time-words';
import { useNow } from '@velmora/hooks/shared/use-now';

// The shared parts of the rows for conversations and for search results.

export const ROW_CLASS =
  'w-full cursor-pointer rounded-md px-3 py-2 text-left -outline-offset-2 transition-colors';

/** The full time is a tooltip, shown by the `TooltipBox` around the list. */
export function RowTime({ time }: { time: string }) {
  const when = useNow((now) => formatRelativeTime(time, now));
  return (
    <span data-tip={formatFullTime(time)} className="shrink-0 text-xs text-muted">
      {when}
    </span>
  );
}
