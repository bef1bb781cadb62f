// A packed grid has rows of a few pixels. Each card spans as many as hold its height.

export const MASONRY_ROW_PX = 4;
/** Left free under each card. A card that grows by less before it is measured again covers no other. */
export const MASONRY_GAP_PX = 16;

/** The widths of the window, in rem, from which the grid has two, three and four columns. */
export const BOARD_COLUMN_STEPS = [40, 64, 80] as const;

export const spanFor = (height: number, rowPx = MASONRY_ROW_PX, gapPx = MASONRY_GAP_PX): number =>
  Math.ceil((height + gapPx) / rowPx);

const FIXED_HEIGHT_REM = { body: 16, title: 8 };

/** In rem, for a card whose height does not follow what it holds. */
export const fixedCardHeight = (drawsBody: boolean): number => FIXED_HEIGHT_REM[drawsBody ? 'body' : 'title'];
