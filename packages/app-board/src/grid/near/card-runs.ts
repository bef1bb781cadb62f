import { MASONRY_GAP_PX, MASONRY_ROW_PX, spanFor } from '@velmora/core/board/cards/masonry-spans';

/**
 * How many cards are rendered or left out together. It is divisible by one to four columns, so that a run never ends in
 * the middle of a line.
 */
export const RUN_LENGTH = 24;

/** The layout of the cards in a list. */
export interface CardFlow {
  columnCount: number;
  /** Whether the cards are packed in columns, in a grid with low rows. Otherwise they are in lines. */
  isPacked: boolean;
  /** The distance between two lines in pixels. */
  lineGap: number;
}

/** The position of a packed card. Rows and columns start at 0. */
export interface CardPlace {
  column: number;
  row: number;
  span: number;
}

/** Several consecutive cards. `top` and `bottom` are in pixels from the top of the list. */
export interface CardRun {
  start: number;
  end: number;
  top: number;
  bottom: number;
  /** The top of each card. */
  tops: number[];
}

/** Calculates the layout of cards with these heights, in pixels. Only packed cards have positions in the grid. */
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

/** Each card is placed in the column that ends first. */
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
