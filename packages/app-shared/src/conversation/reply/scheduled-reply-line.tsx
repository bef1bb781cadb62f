import { scheduledReplyLine } from '@velmora/core/conversation/scheduled-reply';

/** Names, above a reply, the scheduled work that asked for it. */
export function ScheduledReplyLine({ name }: { name: string }) {
  return (
    <p data-test="scheduled-reply-line" className="text-xs/5 wrap-anywhere text-muted">
      {scheduledReplyLine(name)}
    </p>
  );
}
