import { scheduledReplyLine } from '@velmora/core/conversation/scheduled-reply';

/** Names the scheduled work that caused the reply. It is shown above it. */
export function ScheduledReplyLine({ name }: { name: string }) {
  return (
    <p data-test="scheduled-reply-line" className="text-xs/5 wrap-anywhere text-muted">
      {scheduledReplyLine(name)}
    </p>
  );
}
