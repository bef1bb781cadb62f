// A packed grid has rows of a few pixels. Each card spans as many as hold its height.

export const MASONRY_ROW_PX = 4;
/** Left free under each card. A card that grows by less before it is measured again covers no other. */
export const MASONRY_GAP_PX = 16;

/** The widths of the window, in rem, from which the grid has two, three and four columns. */
export const BOARD_COLUMN_STEPS = [40, 64, 80] as const;

/** How many rows each card spans, by its key. */
export type CardSpans = Readonly<Record<string, number>>;

export const NO_SPANS: CardSpans = Object.freeze({});

/** 0 for a card that has no height yet. */
export const spanFor = (height: number, rowPx = MASONRY_ROW_PX, gapPx = MASONRY_GAP_PX): number =>
  height > 0 ? Math.ceil((height + gapPx) / rowPx) : 0;

/** `heights` are those of the same cards, from the same draw. */
export const spansByKey = (
  keys: readonly string[],
  heights: readonly number[],
  rowPx = MASONRY_ROW_PX,
  gapPx = MASONRY_GAP_PX,
): CardSpans =>
  Object.fromEntries(keys.map((key, place) => [key, spanFor(heights[place] ?? 0, rowPx, gapPx)]));

/** Cards are packed together or not at all: one without a span would be covered by its neighbours. */
export const spansReady = (keys: readonly string[], spans: CardSpans): boolean =>
  keys.length > 0 && keys.every((key) => (spans[key] ?? 0) > 0);

export function sameSpans(one: CardSpans, other: CardSpans): boolean {
  const keys = Object.keys(one);
  return keys.length === Object.keys(other).length && keys.every((key) => one[key] === other[key]);
}

export const withoutSpans = (spans: CardSpans): CardSpans =>
  Object.keys(spans).length > 0 ? NO_SPANS : spans;

const FIXED_HEIGHT_REM = { body: 16, title: 8 };

/** In rem, for a card whose height does not follow what it holds. */
export const fixedCardHeight = (drawsBody: boolean): number => FIXED_HEIGHT_REM[drawsBody ? 'body' : 'title'];
