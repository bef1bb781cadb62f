import { titleBarHeight } from './title-bar-height';

export type FloatingPlacement = 'top-start' | 'right-start' | 'bottom-start' | 'left-start';

/**
 * The position for a floating box beside its reference element. The box must already be on the page with `position:
 * fixed`.
 */
export async function placeFloating(
  reference: Pick<Element, 'getBoundingClientRect'>,
  box: Element,
  placement: FloatingPlacement,
): Promise<{ x: number; y: number }> {
  return placeBeside(reference.getBoundingClientRect(), box.getBoundingClientRect(), placement, {
    left: 0,
    top: titleBarHeight(),
    right: document.documentElement.clientWidth,
    bottom: document.documentElement.clientHeight,
  });
}

interface Edges {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The space between the box and its reference. */
const GAP = 4;
/** The space between the box and the edge of the available area. */
const MARGIN = 8;

/** The box is placed on the other side if there is only room there, and never outside of the available area. */
export function placeBeside(
  reference: Edges,
  box: { width: number; height: number },
  placement: FloatingPlacement,
  room: Edges,
): { x: number; y: number } {
  const isBeside = placement === 'left-start' || placement === 'right-start';
  const isBefore = placement === 'left-start' || placement === 'top-start';
  const x = isBeside
    ? onSide(isBefore, [reference.left, reference.right], box.width, [room.left, room.right])
    : reference.left;
  const y = isBeside
    ? reference.top
    : onSide(isBefore, [reference.top, reference.bottom], box.height, [room.top, room.bottom]);
  return {
    x: within(x, box.width, [room.left, room.right]),
    y: within(y, box.height, [room.top, room.bottom]),
  };
}

type Span = [start: number, end: number];

function onSide(isBefore: boolean, reference: Span, size: number, room: Span): number {
  const before = reference[0] - GAP - size;
  const after = reference[1] + GAP;
  const fitsBefore = before >= room[0] + MARGIN;
  const fitsAfter = after + size <= room[1] - MARGIN;
  return (isBefore ? fitsBefore || !fitsAfter : !fitsAfter && fitsBefore) ? before : after;
}

/** Of a box that is larger than the available area, the beginning is visible. */
const within = (at: number, size: number, room: Span) =>
  Math.max(room[0] + MARGIN, Math.min(at, room[1] - MARGIN - size));
