import { withLineFeeds } from '@velmora/core/text/line-breaks';
import type { ComponentProps } from 'react';

export interface OutputBoxProps extends Omit<ComponentProps<'pre'>, 'className' | 'children'> {
  children: string;
}

/** The output of a command as it was written. A line that a progress bar wrote anew stands there once for each time. */
export function OutputBox({ children, ...rest }: OutputBoxProps) {
  return (
    <pre
      // The keyboard scrolls what it can reach.
      tabIndex={0}
      {...rest}
      className="max-h-80 overflow-auto rounded-md border border-line bg-surface px-3 py-2 font-mono text-xs/5 whitespace-pre"
    >
      {withLineFeeds(children)}
    </pre>
  );
}
