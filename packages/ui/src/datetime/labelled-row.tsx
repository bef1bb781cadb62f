import { useId, type ReactNode } from 'react';

/** Boxes behind a small word that says to a screen reader, too, whose parts they are. */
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
