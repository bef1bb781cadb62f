import type { Point } from '@velmora/core/workflow/graph/canvas-view';
import { NAME_BAND } from '../canvas-blocks';
import { curveRun, type Curve } from './curve';
import { runTouches, type Block } from './rectangles';
import { routeAround } from './route-around';

/**
 * A connection that goes back runs below both cards, at this distance from the lower one. There it does not touch the
 * card's name, and lies between two lines of the grid.
 */
const LOOP_LANE = 72;

/**
 * A connection that goes back first continues for this distance before it turns. So it does not touch the name, which
 * is wider than the card.
 */
export const LOOP_STUB = (NAME_BAND.width - 96) / 2 + 16 + 16;

/** The distance between the inputs of a card and its lower edge. Used if neither card is among the blocks. */
const HALF_CARD = 48;

export interface RouteParts {
  from: Point;
  to: Point;
  /** The ids of the nodes at the two ends. */
  source: string;
  target: string;
  blocks: readonly Block[];
  /** The path if nothing is in the way. */
  curve: Curve;
}

export interface Route {
  /** Null if the connection is drawn as a curve. */
  points: Point[] | null;
  /** The connection as straight segments, in either case. */
  run: Point[];
  /** True if no way around was found and the connection crosses a card. */
  crosses: boolean;
}

/**
 * Calculates the path of a connection. It always returns one, because a connection across a card is better than an
 * invisible one.
 */
export function routeOf(parts: RouteParts): Route {
  const { from, to, source, target, blocks, curve } = parts;
  const isOwn = ({ nodeId }: Block) => nodeId === source || nodeId === target;
  // A connection may cross the squares of its own two cards, but not their names.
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

/** Returns the lower edge of a node's square. Null if it is unknown. */
export const cardBottom = (blocks: readonly Block[], nodeId: string): number | null =>
  blocks.find((block) => block.kind === 'card' && block.nodeId === nodeId)?.bottom ?? null;
