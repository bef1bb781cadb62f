import { cn } from '@velmora/core/look/cn';
import { drawnStart } from '@velmora/core/text/cut-text';

/** The limit for text on one line, which ends at the edge of its column. */
export const LONGEST_LINE = 200;

const TONE_CLASS = { error: 'bg-danger-wash text-danger-ink', warning: 'bg-warning-wash text-warning-ink' };

/** Text from a run or a node, which may have any length. */
export const LongText = ({
  tone,
  className,
  children,
}: {
  tone: keyof typeof TONE_CLASS;
  className?: string;
  children: string;
}) => (
  <p
    className={cn(
      'max-h-40 shrink-0 overflow-y-auto rounded-md px-2.5 py-1.5 text-xs/5 wrap-anywhere whitespace-pre-wrap',
      TONE_CLASS[tone],
      className,
    )}
  >
    {drawnStart(children)}
  </p>
);
