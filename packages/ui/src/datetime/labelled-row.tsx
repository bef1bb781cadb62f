import { useId, type ReactNode } from 'react';

/** A group of inputs after a short label, which names the group for screen readers too. */
export function LabelledRow({ label, children }: { label: string; children: ReactNode }) {
  const id = useId();
  return (
    <div role="group" aria-labelledby={id} className="flex items-center gap-2">
      <span id={id} className="shrink-0 text-xs text-muted">
        {label}
      </span>
      {children}
    </div>
  );
}
