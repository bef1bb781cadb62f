import type { ReactNode } from 'react';

/** Shows a short time. The full time appears in a tooltip, through the `TooltipBox` of the surrounding list. */
export function DateTooltip({ text, children }: { text: string; children: ReactNode }) {
  return (
    <span className="inline-block" data-tip={text || undefined}>
      {children}
    </span>
  );
}
