import type { CardListLayout } from './card-list-layout';
import type { FieldWidth } from './field-layout';

/** The grid in which a row's box lays out its fields. */
export const ROW_MODAL_GRID_CLASS = 'grid grid-cols-6';

export const ROW_MODAL_SPAN_CLASS: Record<FieldWidth, string> = {
  full: 'col-span-6',
  half: 'col-span-3',
  third: 'col-span-2',
};

type GridItem = { kind: 'card'; width: FieldWidth } | { kind: 'divider' };

const widthOf = (item: GridItem | null): FieldWidth => (item?.kind === 'card' ? item.width : 'full');

/**
 * Cards as a row's box will place them. A drop is marked on the card under the pointer: the one that it lands before
 * may begin the next line.
 */
const ROW_MODAL_GRID_LAYOUT: CardListLayout<GridItem> = {
  listClass: `${ROW_MODAL_GRID_CLASS} gap-2`,
  spanOf: (item) => ROW_MODAL_SPAN_CLASS[widthOf(item)],
  axisOf: (item) => (widthOf(item) === 'full' ? 'y' : 'x'),
  marksAt: ({ dropSide, dropLast }) => ({
    before: dropSide === 'before',
    after: dropSide === 'after' || dropLast,
  }),
  takesDropsInGaps: true,
  truncatesNames: true,
  controlsBelowName: () => true,
};

export const rowModalGridLayout = (): CardListLayout<GridItem> => ROW_MODAL_GRID_LAYOUT;
