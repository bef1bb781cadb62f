import { MASONRY_GAP_PX, MASONRY_ROW_PX, spanFor } from '@velmora/core/board/cards/masonry-spans';

/**
 * How many cards are drawn, or left out, together. It can be divided by one to four columns, so that a run never ends
 * in the middle of a line.
 */
export const RUN_LENGTH = 24;

/** How the cards of a list stand. */
export interface CardFlow {
  columnCount: number;
  /** Whether the cards stand close under one another, in a grid of low rows. Otherwise they stand in lines. */
  isPacked: boolean;
  /** In px, between two lines. */
  lineGap: number;
}

/** Where a packed card stands. Rows and columns count from 0. */
export interface CardPlace {
  column: number;
  row: number;
  span: number;
}

/** Cards that follow one another. `top` and `bottom` are in px from the top of the list. */
export interface CardRun {
  start: number;
  end: number;
  top: number;
  bottom: number;
  /** The top of each card. */
  tops: number[];
}

/** Lays out cards of these heights, in px. Only packed ones have places. */
export function layOutCards(heights: readonly number[], flow: CardFlow) {
  const places = flow.isPacked ? packedPlaces(heights, flow.columnCount) : null;
  const extents = places ? places.map(extentOf) : lineExtents(heights, flow);
  const runs: CardRun[] = [];
  for (let start = 0; start < heights.length; start += RUN_LENGTH) {
    const run = extents.slice(start, start + RUN_LENGTH);
    runs.push({
      start,
      end: start + run.length,
      top: Math.min(...run.map(({ top }) => top)),
      bottom: Math.max(...run.map(({ bottom }) => bottom)),
      tops: run.map(({ top }) => top),
    });
  }
  return { places, runs };
}

/** Each card stands in the column that ends first. */
function packedPlaces(heights: readonly number[], columnCount: number): CardPlace[] {
  const ends = Array.from({ length: columnCount }, () => 0);
  return heights.map((height) => {
    const row = Math.min(...ends);
    const column = ends.indexOf(row);
    const span = spanFor(height);
    ends[column] = row + span;
    return { column, row, span };
  });
}

const extentOf = ({ row, span }: CardPlace) => ({
  top: row * MASONRY_ROW_PX,
  bottom: (row + span) * MASONRY_ROW_PX - MASONRY_GAP_PX,
});

function lineExtents(heights: readonly number[], { columnCount, lineGap }: CardFlow) {
  let [top, lineHeight] = [0, 0];
  return heights.map((height, place) => {
    if (place % columnCount === 0 && place > 0) {
      top += lineHeight + lineGap;
      lineHeight = 0;
    }
    lineHeight = Math.max(lineHeight, height);
    return { top, bottom: top + height };
  });
}
