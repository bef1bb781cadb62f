import type { CardStep } from '@velmora/core/custom-data/row/row-steps';

/**
 * The box of the frame in which the cards scroll. Its padding is what the scrollbar of the columns reaches over, and
 * its scrollbar takes no width from the cards as it comes and goes.
 */
export const BOARD_AREA_CLASS =
  'flex min-h-0 flex-1 flex-col overflow-x-hidden overflow-y-auto p-6 [scrollbar-gutter:stable]';

// The columns follow `BOARD_COLUMN_STEPS`.
const COLUMNS_CLASS = 'grid grid-cols-1 items-start sm:grid-cols-2 lg:grid-cols-3 xl:grid-cols-4';

/** Cards line by line. */
export const BOARD_LIST_CLASS = `${COLUMNS_CLASS} gap-4`;

/**
 * Cards close under one another. Each spans as many of the low rows as its height takes. A new card, which is about to
 * be measured, takes the place of an ordinary one.
 */
export const BOARD_MASONRY_CLASS = `${COLUMNS_CLASS} auto-rows-[4px] gap-x-4 *:row-end-[span_var(--board-span,50)]`;

export const GROUP_HEADING_CLASS = 'mb-3 text-xs font-medium text-muted';

/** As tall as a card without a body. */
export const LOADING_CARD_CLASS = 'h-32 animate-pulse rounded-xl bg-surface-press';

/** `fixedCardHeight` as a class. */
export const fixedHeightClass = (drawsBody: boolean): string => (drawsBody ? 'h-64' : 'h-32');

export const STEP_ICONS: Record<CardStep, (isPinned: boolean) => string> = {
  togglePin: (isPinned) => (isPinned ? 'pinFilled' : 'pin'),
  archive: () => 'archive',
  unarchive: () => 'restore',
  trash: () => 'trash',
  restore: () => 'restore',
  forceDelete: () => 'trash',
};
