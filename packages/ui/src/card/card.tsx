/*
 * Draws a framed box that passes its other props on to the `div`, and builds on it a card with a
 * label, a value and an optional note.
 */
import { cn } from '@velmora/core/look/cn';
import type { ComponentProps, ReactNode } from 'react';

/** The frame around the content of a screen. */
export function Card({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div {...rest} className={cn('rounded-xl border border-line bg-surface-2 p-4 shadow-sm', className)} />
  );
}

export interface StatCardProps {
  label: ReactNode;
  value: string | number;
  /**
   * Only `undefined` leaves out the note's paragraph. A note of 0 is shown, and `null` still gives
   * an empty paragraph.
   */
  note?: ReactNode;
  testId?: string;
  valueTestId?: string;
  noteTestId?: string;
}

/** A card with one number. */
export function StatCard({ label, value, note, testId, valueTestId, noteTestId }: StatCardProps) {
  return (
    <Card data-test={testId}>
      <p className="text-sm text-muted">{label}</p>
      <p data-test={valueTestId} className="mt-1 text-2xl font-semibold">
        {value}
      </p>
      {note !== undefined && (
        <p data-test={noteTestId} className="mt-1 text-xs text-muted">
          {note}
        </p>
      )}
    </Card>
  );
}
