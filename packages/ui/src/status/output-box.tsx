import { withLineFeeds } from '@velmora/core/text/line-breaks';
import type { ComponentProps } from 'react';

export interface OutputBoxProps extends Omit<ComponentProps<'pre'>, 'className' | 'children'> {
  children: string;
}

/** The unchanged output of a command. If a progress bar has updated a line, each version of it is shown. */
export function OutputBox({ children, ...rest }: OutputBoxProps) {
  return (
    <pre
      // The keyboard can only scroll an element that can be focused.
      tabIndex={0}
      {...rest}
      className="max-h-80 overflow-auto rounded-md border border-line bg-surface px-3 py-2 font-mono text-xs/5 whitespace-pre"
    >
      {withLineFeeds(children)}
    </pre>
  );
}
