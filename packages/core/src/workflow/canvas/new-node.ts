import type { Point } from '../graph/canvas-view';
import type { WantedNode } from '../graph/graph-edits';
import { positionOf } from '../graph/node-position';
import { STICKY_NOTE, type GraphNode } from '../graph/workflow-graph';
import { defaultValues } from '../node-form/default-values';
import type { NodeType } from '../node-form/node-type';

type Position = GraphNode['position'];

const TOO_CLOSE = 20;
const STEP = 40;
const MOST_STEPS = 50;

/**
 * The new node for a type that was picked. `wanted` is its position, and `usedPositions` are the positions of all
 * nodes.
 */
export const newNodeFor = (
  type: Pick<NodeType, 'name' | 'typeVersion' | 'label' | 'fields'>,
  wanted: Point,
  usedPositions: readonly Position[],
): WantedNode => ({
  type: type.name,
  typeVersion: type.typeVersion,
  label: type.label,
  position: dropPosition(wanted, usedPositions),
  parameters: defaultValues(type.fields),
});

/** A new, empty sticky note. Without settings it has the default colour and size. */
export const newStickyNote = ({ x, y }: Point): WantedNode => ({
  type: STICKY_NOTE,
  label: '便利貼',
  position: [x, y],
  parameters: {},
});

/** The wanted position, or one further to the right and down if there already is a node. */
export function dropPosition(wanted: Point, usedPositions: readonly Position[]): Position {
  let spot: Position = [wanted.x, wanted.y];
  for (let step = 1; step <= MOST_STEPS && isTaken(spot, usedPositions); step += 1)
    spot = [wanted.x + step * STEP, wanted.y + step * STEP];
  return spot;
}

const isTaken = ([x, y]: Position, usedPositions: readonly Position[]): boolean =>
  usedPositions.some((position) => {
    const other = positionOf({ position });
    return Math.abs(other.x - x) < TOO_CLOSE && Math.abs(other.y - y) < TOO_CLOSE;
  });
