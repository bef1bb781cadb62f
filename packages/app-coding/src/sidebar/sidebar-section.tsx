/*
 * Gives a sidebar section its heading and spacing; `testId` becomes the `data-test` attribute, and
 * a long title is truncated.
 */
import type { ReactNode } from 'react';

export function SidebarSection({
  title,
  testId,
  children,
}: {
  title: string;
  testId: string;
  children: ReactNode;
}) {
  return (
    <section data-test={testId} className="flex flex-col gap-1">
      <h2 className="truncate px-2 pt-1 text-xs font-semibold">{title}</h2>
      {children}
    </section>
  );
}
