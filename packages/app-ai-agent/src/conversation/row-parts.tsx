import { formatFullTime, formatRelativeTime } from '@velmora/core/time/time-words';
import { useNow } from '@velmora/hooks/shared/use-now';

// What a conversation's row and a search hit's row have in common.

export const ROW_CLASS =
  'w-full cursor-pointer rounded-md px-3 py-2 text-left -outline-offset-2 transition-colors';

/** The full time shows through the one Tooltip Box around the list. */
export function RowTime({ time }: { time: string }) {
  const when = useNow((now) => formatRelativeTime(time, now));
  return (
    <span data-tip={formatFullTime(time)} className="shrink-0 text-xs text-muted">
      {when}
    </span>
  );
}
