/*
 * Gives a group of settings a line above it, a heading and a note, and puts the children below
 * them.
 */
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';

export function DividedSection({
  title,
  note,
  children,
}: {
  title: string;
  note: string;
  children: ReactNode;
}) {
  return (
    <section className="space-y-3 border-t border-line pt-6">
      <div className="space-y-1">
        <h2 className="text-base font-semibold">{title}</h2>
        <StatusText>{note}</StatusText>
      </div>
      {children}
    </section>
  );
}
