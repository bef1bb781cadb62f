import type { Point } from '../graph/canvas-view';
import type { NodeConnection } from '../graph/graph-connections';

export interface CardSize {
  width: number;
  height: number;
}

/** The number of handles on the left and on the right side of a card. */
export interface HandleCounts {
  inputs: number;
  outputs: number;
}

/** The top left corner of each card, by the name of its node. */
export type Corners = Map<string, readonly [x: number, y: number]>;

export interface CardSizing {
  card: CardSize;
  /** The area for the card and its name, which is below it and may be wider. */
  room: CardSize;
  counts: HandleCounts;
  /** How far the connected handles are below the centre of the card. */
  lean: number;
}

export const CARD: CardSize = { width: 96, height: 96 };
export const ONE_HANDLE_EACH: HandleCounts = { inputs: 1, outputs: 1 };

export const COLUMN_GAP = 64;
export const ROW_GAP = 48;

const NAME_OVERHANG = 32;
const NAME_HEIGHT = 48;

/** Limits `lean`, so that two neighbouring cards always have some space between them. */
const MOST_LEAN = 16;

/** The indexes of the handles with connections, by the name of the node. */
export interface UsedHandles {
  inputs: ReadonlyMap<string, ReadonlySet<number>>;
  outputs: ReadonlyMap<string, ReadonlySet<number>>;
}

export function usedHandles(connections: readonly NodeConnection[]): UsedHandles {
  const [inputs, outputs] = [new Map<string, Set<number>>(), new Map<string, Set<number>>()];
  const mark = (handles: Map<string, Set<number>>, name: string, index: number) =>
    handles.set(name, (handles.get(name) ?? new Set()).add(index));
  for (const { from, to, fromOutput, toInput } of connections) {
    mark(outputs, from, fromOutput);
    mark(inputs, to, toInput);
  }
  return { inputs, outputs };
}

export const sizingOf = (
  name: string,
  card: CardSize,
  counts: HandleCounts,
  handles: UsedHandles,
): CardSizing => ({
  card,
  room: footprintOf(card),
  counts,
  lean: leanOf(card, counts, handles, name),
});

export const footprintOf = ({ width, height }: CardSize): CardSize => ({
  width: width + 2 * NAME_OVERHANG,
  height: height + NAME_HEIGHT,
});

/** The distance of a handle from the top of the card. A connection may refer to one that the card does not have. */
export const handleTop = ({ height }: CardSize, index: number, count: number): number =>
  (height * (Math.max(Math.min(index, count - 1), 0) + 1)) / (count + 1);

function leanOf(card: CardSize, counts: HandleCounts, handles: UsedHandles, name: string): number {
  const tops = [
    ...[...(handles.inputs.get(name) ?? [])].map((index) => handleTop(card, index, counts.inputs)),
    ...[...(handles.outputs.get(name) ?? [])].map((index) => handleTop(card, index, counts.outputs)),
  ];
  if (tops.length === 0) return 0;
  const lean = tops.reduce((sum, top) => sum + top, 0) / tops.length - card.height / 2;
  return Math.min(Math.max(lean, -MOST_LEAN), MOST_LEAN);
}

/**
 * `centre` is the centre of the card's area. The layout places the areas so that a connection between two centres is
 * straight.
 */
export const topLeftOf = (centre: Point, { card, room, lean }: CardSizing): readonly [number, number] => [
  centre.x - card.width / 2,
  centre.y - room.height / 2 - lean,
];
