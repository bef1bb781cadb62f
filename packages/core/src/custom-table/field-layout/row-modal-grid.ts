import type { CardListLayout } from './card-list-layout';
import type { FieldWidth } from './field-layout';

/** The CSS grid for the fields in a row's dialog. */
export const ROW_MODAL_GRID_CLASS = 'grid grid-cols-6';

export const ROW_MODAL_SPAN_CLASS: Record<FieldWidth, string> = {
  full: 'col-span-6',
  half: 'col-span-3',
  third: 'col-span-2',
};

type GridItem = { kind: 'card'; width: FieldWidth } | { kind: 'divider' };

const widthOf = (item: GridItem | null): FieldWidth => (item?.kind === 'card' ? item.width : 'full');

/**
 * Arranges the fields in the same way as the row's dialog. During a drag, the line is shown at the field under the
 * pointer, because the field before which the dragged one lands may be in the next row.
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
