import type { ReactNode } from 'react';

/** Marks a short time with its full form, which the one `TooltipBox` of the surrounding list shows. */
export function DateTooltip({ text, children }: { text: string; children: ReactNode }) {
  return (
    <span className="inline-block" data-tip={text || undefined}>
      {children}
    </span>
  );
}
