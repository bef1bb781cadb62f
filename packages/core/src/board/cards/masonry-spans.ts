// The masonry grid has rows of a few pixels. Each card spans as many as its height needs.

export const MASONRY_ROW_PX = 4;
/** The gap below each card. It also keeps a card that grows from covering the next one before it is measured again. */
export const MASONRY_GAP_PX = 16;

/** The window widths, in rem, from which the grid has two, three and four columns. */
export const BOARD_COLUMN_STEPS = [40, 64, 80] as const;

export const spanFor = (height: number, rowPx = MASONRY_ROW_PX, gapPx = MASONRY_GAP_PX): number =>
  Math.ceil((height + gapPx) / rowPx);

const FIXED_HEIGHT_REM = { body: 16, title: 8 };

/** In rem, for cards whose height does not follow their content. */
export const fixedCardHeight = (drawsBody: boolean): number => FIXED_HEIGHT_REM[drawsBody ? 'body' : 'title'];
