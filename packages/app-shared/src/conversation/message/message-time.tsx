/*
 * Draws the time of a message, or 傳送中 while it is being sent, with more detail in a tip. The two
 * wrappers differ only in where the countdown comes from, so a caller can pick one and pass the
 * same props.
 */
import { formatFullTime, formatTime } from '@velmora/core/time/time-words';
import { cn } from '@velmora/core/look/cn';
import { useQueuedSecondsLeft } from '@velmora/hooks/conversation/queued-countdown';

export interface MessageTimeProps {
  createdAt: string;
  sending: boolean;
  showTime: boolean;
  countdownSeconds: number | null;
  className?: string;
}

export function MessageTime({ createdAt, sending, showTime, countdownSeconds, className }: MessageTimeProps) {
  // The test is for null because 0 is a real count and must still read 將在 0 秒後傳送.
  const tip = countdownSeconds === null ? formatFullTime(createdAt) : `將在 ${countdownSeconds} 秒後傳送...`;
  return (
    <span data-tip={tip || undefined} className={cn('shrink-0 text-xs text-muted', className)}>
      {sending ? '傳送中' : showTime && formatTime(createdAt)}
    </span>
  );
}

/** Only this component reads the list's countdown, so that a tick renders nothing else again. */
export function QueuedMessageTime(props: Omit<MessageTimeProps, 'countdownSeconds'>) {
  return <MessageTime {...props} countdownSeconds={useQueuedSecondsLeft()} />;
}

export function UnqueuedMessageTime(props: Omit<MessageTimeProps, 'countdownSeconds'>) {
  return <MessageTime {...props} countdownSeconds={null} />;
}
