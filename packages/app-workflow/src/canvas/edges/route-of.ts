import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { NAME_BAND } from '../canvas-blocks';
import { curveRun, type Curve } from './curve';
import { runTouches, type Block } from './rectangles';
import { routeAround } from './route-around';

/** How far below the lower card a line back runs: clear of the name, and between two lines of the grid. */
export const LOOP_LANE = 72;

/** How far a line back goes on before it turns: clear of the name, which is wider than its card. */
export const LOOP_STUB = (NAME_BAND.width - 96) / 2 + 16 + 16;

/** How far a card reaches below its dots. Used when neither card is among the blocks. */
const HALF_CARD = 48;

export interface RouteParts {
  from: Point;
  to: Point;
  /** The ids of the nodes at the two ends. */
  source: string;
  target: string;
  blocks: readonly Block[];
  /** The shape of a line with nothing in its way. */
  curve: Curve;
}

export interface Route {
  /** Null when the line is drawn as its curve. */
  points: Point[] | null;
  /** The line as straight pieces, whichever shape it has. */
  run: Point[];
  /** No way round was found, and the line lies over a card. */
  crosses: boolean;
}

/** Which way a line takes. A line over a card is better than one that is not drawn, so there is always one. */
export function routeOf(parts: RouteParts): Route {
  const { from, to, source, target, blocks, curve } = parts;
  const isOwn = ({ nodeId }: Block) => nodeId === source || nodeId === target;
  // A line may leave and enter the squares of its own two cards, but should not run through their names.
  const routeBlocks = blocks.filter((block) => !(isOwn(block) && block.kind === 'card'));
  const drawn = (points: Point[] | null): Route => {
    const run = points ?? curveRun(curve);
    return { points, run, crosses: runTouches(run, routeBlocks) };
  };

  if (to.x < from.x) {
    const loop = loopOf(parts);
    const isFree = !runTouches(loop, routeBlocks);
    return drawn(isFree ? loop : (routeAround(from, to, blocks, routeBlocks) ?? loop));
  }
  const inTheWay = blocks.filter((block) => !isOwn(block));
  if (!runTouches(curveRun(curve), inTheWay)) return drawn(null);
  return drawn(routeAround(from, to, routeBlocks) ?? routeAround(from, to, inTheWay));
}

function loopOf({ from, to, source, target, blocks }: RouteParts): Point[] {
  const bottoms = [cardBottom(blocks, source), cardBottom(blocks, target)].filter(
    (bottom) => bottom !== null,
  );
  const lowest = bottoms.length > 0 ? Math.max(...bottoms) : Math.max(from.y, to.y) + HALF_CARD;
  const lane = lowest + LOOP_LANE;
  const [right, left] = [from.x + LOOP_STUB, to.x - LOOP_STUB];
  return [
    from,
    { x: right, y: from.y },
    { x: right, y: lane },
    { x: left, y: lane },
    { x: left, y: to.y },
    to,
  ];
}

/** Where the square of a node ends. Null when no such square is known. */
export const cardBottom = (blocks: readonly Block[], nodeId: string): number | null =>
  blocks.find((block) => block.kind === 'card' && block.nodeId === nodeId)?.bottom ?? null;
