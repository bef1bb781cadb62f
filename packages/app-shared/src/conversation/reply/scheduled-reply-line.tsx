import { scheduledReplyLine } from '@velmora/core/conversation/scheduled-reply';

/** The line above a reply that names the scheduled work which caused it. */
export function ScheduledReplyLine({ name }: { name: string }) {
  return (
    <p data-test="scheduled-reply-line" className="text-xs/5 wrap-anywhere text-muted">
      {scheduledReplyLine(name)}
    </p>
  );
}
