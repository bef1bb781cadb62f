import type { CardStep } from '@velmora/core/custom-data/row/row-steps';

// The number of columns must match `BOARD_COLUMN_STEPS`.
const COLUMNS_CLASS = 'grid grid-cols-1 items-start sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-4';

/** Cards in lines. */
export const BOARD_LIST_CLASS = `${COLUMNS_CLASS} gap-4`;

/**
 * Cards packed in columns. Each spans as many of the low grid rows as its height and the gap below it need. The last
 * cards need no such gap.
 */
export const BOARD_MASONRY_CLASS = `${COLUMNS_CLASS} -mb-4 auto-rows-[4px] gap-x-4 *:data-card:row-end-[span_var(--board-span)]`;

export const GROUP_HEADING_CLASS = 'mb-3 text-xs font-medium text-muted';

/** The height of a card without a body. */
export const LOADING_CARD_CLASS = 'h-32 animate-pulse rounded-xl bg-surface-press';

/** The class for `fixedCardHeight`. */
export const fixedHeightClass = (drawsBody: boolean): string => (drawsBody ? 'h-64' : 'h-32');

/** A title leaves room for the actions of its card and, if the card has a fixed height, for the start of the body. */
export const headingLinesClass = (card: { drawsBody: boolean; autoHeight: boolean }): string => {
  if (card.autoHeight) return 'line-clamp-10';
  return card.drawsBody ? 'line-clamp-7' : 'line-clamp-3';
};

export const STEP_ICONS: Record<CardStep, (isPinned: boolean) => string> = {
  togglePin: (isPinned) => (isPinned ? 'pinFilled' : 'pin'),
  archive: () => 'archive',
  unarchive: () => 'restore',
  trash: () => 'trash',
  restore: () => 'restore',
  forceDelete: () => 'trash',
};
