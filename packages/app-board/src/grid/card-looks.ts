import type { CardStep } from '@velmora/core/custom-data/row/row-steps';

// The columns follow `BOARD_COLUMN_STEPS`.
const COLUMNS_CLASS = 'grid grid-cols-1 items-start sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-4';

/** Cards line by line. */
export const BOARD_LIST_CLASS = `${COLUMNS_CLASS} gap-4`;

/**
 * Cards close under one another. Each spans as many of the low rows as its height takes, and the room under it, which
 * nothing needs below the last ones.
 */
export const BOARD_MASONRY_CLASS = `${COLUMNS_CLASS} -mb-4 auto-rows-[4px] gap-x-4 *:data-card:row-end-[span_var(--board-span)]`;

export const GROUP_HEADING_CLASS = 'mb-3 text-xs font-medium text-muted';

/** As tall as a card without a body. */
export const LOADING_CARD_CLASS = 'h-32 animate-pulse rounded-xl bg-surface-press';

/** `fixedCardHeight` as a class. */
export const fixedHeightClass = (drawsBody: boolean): string => (drawsBody ? 'h-64' : 'h-32');

/** A title leaves room for the steps of its card and, in one of a fixed height, for the beginning of the body. */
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
