import { DragGrip } from '@velmora/ui/drag/drag-grip';
import type { DragEvent, ReactNode } from 'react';

export interface CardLineProps {
  /** Whether the card cannot be dragged. Its controls must be disabled separately. */
  isGripLocked: boolean;
  onDragStart: (event: DragEvent) => void;
  /** A second line, aligned with the controls. */
  under?: ReactNode;
  /** The prefix of the `data-test` values: `{hook}-line`, and `{hook}-grip` for the grip. */
  hook?: string;
  children: ReactNode;
}

/** The header of a card that can be dragged: its grip, then its controls. */
export function CardLine({ isGripLocked, onDragStart, under, hook, children }: CardLineProps) {
  const line = (
    <>
      <DragGrip disabled={isGripLocked} testId={hook && `${hook}-grip`} onDragStart={onDragStart} />
      <div data-test={hook && `${hook}-line`} className="flex min-w-0 flex-1 flex-wrap items-center gap-2">
        {children}
      </div>
    </>
  );
  if (!under) return line;
  return (
    <div className="grid min-w-0 flex-1 grid-cols-[auto_minmax(0,1fr)] items-center gap-x-2 gap-y-1.5">
      {line}
      <div className="col-start-2 flex min-w-0 flex-wrap items-center gap-2">{under}</div>
    </div>
  );
}
