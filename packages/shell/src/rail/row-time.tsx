import { bellTimeOf } from '@velmora/core/web/notification/bell-time-of';

/** How long ago a notice came; a rest of the pointer on the words tells the full time. */
export function RowTime({ createdAt }: { createdAt: string | null }) {
  const time = bellTimeOf(createdAt);
  if (!time) return null;
  return (
    <time dateTime={createdAt ?? undefined} data-tip={time.full} className="w-fit text-xs text-muted">
      {time.age}
    </time>
  );
}
