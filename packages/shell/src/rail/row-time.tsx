import { bellTimeOf } from '@velmora/core/web/notification/bell-time-of';
import { formatFullTime } from '@velmora/core/time/time-words';
import { useNow } from '@velmora/hooks/shared/use-now';

/** Shows how long ago a notification arrived. Its tooltip has the full time. */
export function RowTime({ createdAt }: { createdAt: string | null }) {
  const age = useNow((now) => bellTimeOf(createdAt, now)?.age ?? null);
  if (age === null) return null;
  return (
    <time
      dateTime={createdAt ?? undefined}
      data-tip={formatFullTime(createdAt)}
      className="w-fit text-xs text-muted"
    >
      {age}
    </time>
  );
}
