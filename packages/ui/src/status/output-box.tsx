import type { ComponentProps } from 'react';

/** The output of a command, exactly as it was written. */
export function OutputBox(props: Omit<ComponentProps<'pre'>, 'className'>) {
  return (
    <pre
      // The keyboard scrolls what it can reach.
      tabIndex={0}
      {...props}
      className="max-h-80 overflow-auto rounded-md border border-line bg-surface px-3 py-2 font-mono text-xs/5 whitespace-pre"
    />
  );
}
