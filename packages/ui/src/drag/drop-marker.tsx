import { cn } from '@velmora/core/look/cn';
import type { DropSide } from '@velmora/core/drag/drag-list';

const MARKER_CLASS = 'pointer-events-none absolute rounded-full bg-primary';

const EDGES = {
  y: {
    before: { side: 'top', className: 'inset-x-2 -top-1.5 h-0.5', tightClass: '-top-px' },
    after: { side: 'bottom', className: 'inset-x-2 -bottom-1.5 h-0.5', tightClass: '-bottom-px' },
  },
  x: {
    before: { side: 'left', className: 'inset-y-2 -left-1.5 w-0.5', tightClass: '-left-px' },
    after: { side: 'right', className: 'inset-y-2 -right-1.5 w-0.5', tightClass: '-right-px' },
  },
};

export interface DropMarkerProps {
  axis: keyof typeof EDGES;
  side: DropSide;
  /** True if there is no gap between the items, so that the marker is at their edge. */
  tight?: boolean;
}

/**
 * Shows where the dragged item would be dropped, at an edge of the surrounding positioned item. It takes no room, so
 * that nothing moves.
 */
export function DropMarker({ axis, side, tight = false }: DropMarkerProps) {
  const edge = EDGES[axis][side];
  return (
    <span
      data-test="drop-marker"
      data-side={edge.side}
      className={cn(MARKER_CLASS, edge.className, tight && edge.tightClass)}
    />
  );
}
