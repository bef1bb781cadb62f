/*
 * Shows a coloured dot and a word for online or offline. `useComputerOnline` derives the one
 * boolean that picks text colour, dot colour and word, so the three can't disagree. The dot is
 * hidden from screen readers because the word already says it.
 */
import { ENVIRONMENT_WORDS } from '@velmora/core/ai-agent/environments/environment-words';
import { cn } from '@velmora/core/look/cn';
import { useComputerOnline } from '@velmora/hooks/ai-agent/environments/use-computer-online';

/** Whether the computer that last reported at `reportedAt` is online. */
export function OnlineMark({ reportedAt, testId }: { reportedAt: string | null; testId: string }) {
  const online = useComputerOnline(reportedAt);

  return (
    <span
      data-test={testId}
      className={cn('flex shrink-0 items-center gap-1 text-xs', online ? 'text-success-ink' : 'text-muted')}
    >
      <span aria-hidden className={cn('size-1.5 rounded-full', online ? 'bg-success' : 'bg-edge')} />
      {online ? ENVIRONMENT_WORDS.online : ENVIRONMENT_WORDS.offline}
    </span>
  );
}
