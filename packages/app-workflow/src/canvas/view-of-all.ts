import type { CanvasView } from '@velmora/core/workflow/graph/canvas-view';
import { overlap, type Rectangle } from './connections/rectangles';
import { SMALLEST_ZOOM } from './view-limits';

/** A workflow of two cards is shown at its normal size, and not enlarged to fill the window. */
const LARGEST_FIT = 1;
const MARGIN = 0.08;
const GAP = 8;

/**
 * Returns the view that shows the whole graph as large as possible. `controls` are the elements that float above the
 * canvas. A card under one of them could not be pressed, so the graph is placed beside or between them.
 */
export function viewOfAll(
  cards: readonly Rectangle[],
  canvas: { width: number; height: number },
  controls: readonly Rectangle[],
): CanvasView {
  const graph = {
    left: Math.min(...cards.map(({ left }) => left)),
    right: Math.max(...cards.map(({ right }) => right)),
    top: Math.min(...cards.map(({ top }) => top)),
    bottom: Math.max(...cards.map(({ bottom }) => bottom)),
  };
  const isFree = ({ x, y, zoom }: CanvasView) =>
    !cards.some((card) => {
      const drawn = {
        left: card.left * zoom + x,
        right: card.right * zoom + x,
        top: card.top * zoom + y,
        bottom: card.bottom * zoom + y,
      };
      return controls.some((control) => overlap(drawn, control));
    });
  const views = roomsOf(canvas, controls).map((room) => viewIn(room, graph));
  const free = views.filter(isFree);
  return free.reduce((best, view) => (view.zoom > best.zoom ? view : best), free[0] ?? views[0]!);
}

/**
 * Returns the whole canvas, and the areas that remain if one or more controls are avoided. Of the areas above and below
 * a control, only the larger one is returned, and likewise of those to its left and right.
 */
function roomsOf(
  { width, height }: { width: number; height: number },
  controls: readonly Rectangle[],
): Rectangle[] {
  const [across, upright] = [width * MARGIN, height * MARGIN];
  const whole = { left: across, right: width - across, top: upright, bottom: height - upright };
  const rooms = controls.reduce<Rectangle[]>(
    (held, { left, right, top, bottom }) =>
      held.flatMap((room) => [
        room,
        top + bottom < height
          ? { ...room, top: Math.max(room.top, bottom + GAP) }
          : { ...room, bottom: Math.min(room.bottom, top - GAP) },
        left + right < width
          ? { ...room, left: Math.max(room.left, right + GAP) }
          : { ...room, right: Math.min(room.right, left - GAP) },
      ]),
    [whole],
  );
  return rooms.filter((room) => room === whole || (room.right > room.left && room.bottom > room.top));
}

function viewIn(room: Rectangle, graph: Rectangle): CanvasView {
  const [width, height] = [graph.right - graph.left, graph.bottom - graph.top];
  const fit = Math.min((room.right - room.left) / width, (room.bottom - room.top) / height, LARGEST_FIT);
  const zoom = Math.max(fit, SMALLEST_ZOOM);
  return {
    x: (room.left + room.right - (graph.left + graph.right) * zoom) / 2,
    y: (room.top + room.bottom - (graph.top + graph.bottom) * zoom) / 2,
    zoom,
  };
}
