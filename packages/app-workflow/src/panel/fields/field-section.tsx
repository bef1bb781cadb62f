import type { ReactNode } from 'react';

/** A card around fields that belong together. Without a title, there is no card. */
export function FieldSection({ title, children }: { title: string; children: ReactNode }) {
  if (title === '') return <div className="flex flex-col gap-4">{children}</div>;
  return (
    <section
      aria-label={title}
      data-test="field-section"
      className="flex flex-col gap-4 rounded-lg bg-surface-4 p-3 ring ring-line"
    >
      <h3 className="text-xs font-semibold text-muted">{title}</h3>
      {children}
    </section>
  );
}
