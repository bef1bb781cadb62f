import { handleTop, type CardSizing, type Corners } from './card-sizing';
import type { NodeConnection } from '../graph/graph-connections';
import type { Layout } from './place-in-columns';

// A connection is drawn over everything between its two handles. Its band is the area that must be free for it:
//
//      ┌───┐ above: moves up
//      └───┘
//  ┌───┐ ─ ─ ─ ─ ─ ┐
//  │ A ├───────────────▶┌───┐   band
//  └───┘ ─ ─ ─ ─ ─ ┘    │ B │
//      ┌───┐            └───┘
//      └───┘ below: moves down

export interface Span {
  top: number;
  bottom: number;
}

type Sizes = ReadonlyMap<string, CardSizing>;

/**
 * Clearing the band of one connection may move a card into another band, so this is repeated. Some layouts
 * never become free of collisions, so the number of rounds is limited.
 */
const MOST_ROUNDS = 4;

/**
 * Limits the number of comparisons between cards and bands. With hundreds of connections and cards, there is no free
 * way for all anyway.
 */
const MOST_COMPARED = 500_000;

/**
 * Connections that cross each other move the cards further and further apart. If clearing a band would make the whole
 * layout higher than this many times its first height, the connection stays behind a card, and the canvas draws it
 * around.
 */
const MOST_GROWTH = 1.5;

const MARGIN = 8;
const ONE_ROW = 400;
const GRID = 16;

export function clearBands(
  connections: readonly NodeConnection[],
  layout: Layout,
  moving: readonly string[],
  sizes: Sizes,
  corners: Corners,
): void {
  const rounds = Math.min(MOST_ROUNDS, Math.floor(MOST_COMPARED / (connections.length * moving.length)));
  if (rounds === 0) return;
  const highest = MOST_GROWTH * heightOf(corners);
  let best = { count: countCardsInBands(connections, layout, moving, sizes, corners), corners: [...corners] };
  for (let round = 0; round < rounds && best.count > 0; round += 1) {
    for (const connection of connections) {
      const before = [...corners];
      clearOne(connection, layout, moving, sizes, corners);
      if (heightOf(corners) > highest) putBack(before, corners);
    }
    const count = countCardsInBands(connections, layout, moving, sizes, corners);
    if (count < best.count) best = { count, corners: [...corners] };
  }
  putBack(best.corners, corners);
}

/**
 * Moves the cards in the band of a connection out of it. All cards above it move together, and so do those below it, so
 * that they do not overlap.
 */
export function clearOne(
  connection: NodeConnection,
  layout: Layout,
  moving: readonly string[],
  sizes: Sizes,
  corners: Corners,
): void {
  const band = bandOf(connection, sizes, corners);
  if (!band) return;

  const above: string[] = [];
  const below: string[] = [];
  let up = 0;
  let down = 0;
  for (const name of betweenNames(connection, layout, moving)) {
    const room = roomOf(name, sizes, corners);
    if (!room) continue;
    const isAbove = room.top + room.bottom <= band.top + band.bottom;
    (isAbove ? above : below).push(name);
    if (!isInBand(room, band)) continue;
    if (isAbove) up = Math.max(up, room.bottom - band.top);
    else down = Math.max(down, band.bottom - room.top);
  }
  moveAll(above, -onGrid(up), corners);
  moveAll(below, onGrid(down), corners);
}

/** The number of cards in the bands of connections. */
export function countCardsInBands(
  connections: readonly NodeConnection[],
  layout: Layout,
  moving: readonly string[],
  sizes: Sizes,
  corners: Corners,
): number {
  let count = 0;
  for (const connection of connections) {
    const band = bandOf(connection, sizes, corners);
    if (!band) continue;
    for (const name of betweenNames(connection, layout, moving)) {
      const room = roomOf(name, sizes, corners);
      if (room && isInBand(room, band)) count += 1;
    }
  }
  return count;
}

function bandOf(
  { from, to, fromOutput, toInput }: NodeConnection,
  sizes: Sizes,
  corners: Corners,
): Span | null {
  const [source, target] = [sizes.get(from), sizes.get(to)];
  const [start, end] = [corners.get(from), corners.get(to)];
  if (!source || !target || !start || !end) return null;
  const startY = start[1] + handleTop(source.card, fromOutput, source.counts.outputs);
  const endY = end[1] + handleTop(target.card, toInput, target.counts.inputs);
  return { top: Math.min(startY, endY) - MARGIN, bottom: Math.max(startY, endY) + MARGIN };
}

export function roomOf(name: string, sizes: Sizes, corners: Corners): Span | null {
  const [sizing, corner] = [sizes.get(name), corners.get(name)];
  return sizing && corner ? { top: corner[1], bottom: corner[1] + sizing.room.height } : null;
}

/** The cards in the columns between the two ends. A connection that leads back is drawn below all cards. */
export function betweenNames(
  { from, to }: NodeConnection,
  layout: Layout,
  moving: readonly string[],
): string[] {
  const [start, end] = [layout.get(from), layout.get(to)];
  if (!start || !end || end.x <= start.x) return [];
  return moving.filter((name) => {
    const x = layout.get(name)?.x ?? start.x;
    return x > start.x && x < end.x;
  });
}

const isInBand = (room: Span, band: Span) => room.top < band.bottom && room.bottom > band.top;

/** Rounded up, so that the card is completely outside of the band. */
const onGrid = (push: number) => Math.ceil(push / GRID) * GRID;

function moveAll(names: readonly string[], by: number, corners: Corners): void {
  if (by === 0) return;
  for (const name of names) {
    const [x, y] = corners.get(name)!;
    corners.set(name, [x, y + by]);
  }
}

function putBack(before: readonly [string, readonly [number, number]][], corners: Corners): void {
  for (const [name, corner] of before) corners.set(name, corner);
}

/** Includes the height of one more row, so that a single row may also grow. */
function heightOf(corners: Corners): number {
  let [top, bottom] = [Infinity, -Infinity];
  for (const [, y] of corners.values()) {
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
  }
  return bottom - top + ONE_ROW;
}
