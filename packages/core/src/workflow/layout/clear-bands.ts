import { dotTop, type CardSizing, type Corners } from './card-sizing';
import type { Link } from './links';
import type { Layout } from './place-in-columns';

// A wire is drawn from dot to dot, over whatever stands between. Its band is the height that it needs on its way:
//
//      ┌───┐ above: goes up
//      └───┘
//  ┌───┐ ─ ─ ─ ─ ─ ┐
//  │ A ├───────────────▶┌───┐   band
//  └───┘ ─ ─ ─ ─ ─ ┘    │ B │
//      ┌───┐            └───┘
//      └───┘ below: goes down

export interface Span {
  top: number;
  bottom: number;
}

type Sizes = ReadonlyMap<string, CardSizing>;

/** Clearing one wire may push a card into another one, so it takes several rounds, and may never come out even. */
const MOST_ROUNDS = 4;

/** How often a card may be compared with a wire. With hundreds of wires over hundreds of cards, none finds a free way. */
const MOST_COMPARED = 500_000;

/**
 * Wires that cross each other push the cards of each other ever further apart. A wire that would make the whole group
 * so many times higher stays behind a card instead, and the canvas leads it around.
 */
const MOST_GROWTH = 1.5;

const MARGIN = 8;
const ONE_ROW = 400;
const GRID = 16;

export function clearBands(
  links: readonly Link[],
  layout: Layout,
  moving: readonly string[],
  sizes: Sizes,
  corners: Corners,
): void {
  const rounds = Math.min(MOST_ROUNDS, Math.floor(MOST_COMPARED / (links.length * moving.length)));
  if (rounds === 0) return;
  const highest = MOST_GROWTH * heightOf(corners);
  let best = { count: inTheWayCount(links, layout, moving, sizes, corners), corners: [...corners] };
  for (let round = 0; round < rounds && best.count > 0; round += 1) {
    for (const link of links) {
      const before = [...corners];
      clearOne(link, layout, moving, sizes, corners);
      if (heightOf(corners) > highest) putBack(before, corners);
    }
    const count = inTheWayCount(links, layout, moving, sizes, corners);
    if (count < best.count) best = { count, corners: [...corners] };
  }
  putBack(best.corners, corners);
}

/**
 * Moves the cards that stand in the band of a wire out of it. All cards above it move together, and so do those below,
 * so that no card is pushed onto another.
 */
export function clearOne(
  link: Link,
  layout: Layout,
  moving: readonly string[],
  sizes: Sizes,
  corners: Corners,
): void {
  const band = bandOf(link, sizes, corners);
  if (!band) return;

  const above: string[] = [];
  const below: string[] = [];
  let up = 0;
  let down = 0;
  for (const name of betweenNames(link, layout, moving)) {
    const room = roomOf(name, sizes, corners);
    if (!room) continue;
    const isAbove = room.top + room.bottom <= band.top + band.bottom;
    (isAbove ? above : below).push(name);
    if (!standsIn(room, band)) continue;
    if (isAbove) up = Math.max(up, room.bottom - band.top);
    else down = Math.max(down, band.bottom - room.top);
  }
  moveAll(above, -onGrid(up), corners);
  moveAll(below, onGrid(down), corners);
}

/** How many times a card stands in the band of a wire. */
export function inTheWayCount(
  links: readonly Link[],
  layout: Layout,
  moving: readonly string[],
  sizes: Sizes,
  corners: Corners,
): number {
  let count = 0;
  for (const link of links) {
    const band = bandOf(link, sizes, corners);
    if (!band) continue;
    for (const name of betweenNames(link, layout, moving)) {
      const room = roomOf(name, sizes, corners);
      if (room && standsIn(room, band)) count += 1;
    }
  }
  return count;
}

export function bandOf({ from, to, outLine, inLine }: Link, sizes: Sizes, corners: Corners): Span | null {
  const [source, target] = [sizes.get(from), sizes.get(to)];
  const [start, end] = [corners.get(from), corners.get(to)];
  if (!source || !target || !start || !end) return null;
  const leaves = start[1] + dotTop(source.card, outLine, source.lines.outputs);
  const reaches = end[1] + dotTop(target.card, inLine, target.lines.inputs);
  return { top: Math.min(leaves, reaches) - MARGIN, bottom: Math.max(leaves, reaches) + MARGIN };
}

export function roomOf(name: string, sizes: Sizes, corners: Corners): Span | null {
  const [sizing, corner] = [sizes.get(name), corners.get(name)];
  return sizing && corner ? { top: corner[1], bottom: corner[1] + sizing.room.height } : null;
}

/** The cards in the columns between both ends. A wire back runs below all cards, and so crosses none. */
export function betweenNames({ from, to }: Link, layout: Layout, moving: readonly string[]): string[] {
  const [start, end] = [layout.get(from), layout.get(to)];
  if (!start || !end || end.x <= start.x) return [];
  return moving.filter((name) => {
    const x = layout.get(name)?.x ?? start.x;
    return x > start.x && x < end.x;
  });
}

const standsIn = (room: Span, band: Span) => room.top < band.bottom && room.bottom > band.top;

/** Rounds up, or the card would still stand in the band. */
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

/** With the room of one more card, so that a single row may grow too. */
function heightOf(corners: Corners): number {
  let [top, bottom] = [Infinity, -Infinity];
  for (const [, y] of corners.values()) {
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
  }
  return bottom - top + ONE_ROW;
}
