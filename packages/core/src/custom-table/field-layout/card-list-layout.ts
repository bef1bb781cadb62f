import type { DropSide } from '../../drag/drag-list';
import type { DragAxis } from '../../drag/drag-steps';

/** The state of a drag over one item of the list. */
export interface ItemDrag {
  /** Whether the dragged item would land before this one. */
  dropTarget: boolean;
  /** Whether this is the last item, and the dragged one would land after it. */
  dropLast: boolean;
  /** The side of this item on which the pointer is. */
  dropSide: DropSide | null;
}

/** The layout of a list with shown fields and, below a divider, hidden ones. */
export interface CardListLayout<Item> {
  listClass: string;
  /** The class for the width of an item. `item` is null for the line that says that no field is hidden. */
  spanOf(item: Item | null): string;
  /** The direction in which a drop lands before or after the item. */
  axisOf(item: Item): DragAxis;
  /** The sides of the item on which the line for the drop position is drawn. */
  marksAt(drag: ItemDrag, position: number, length: number): { before: boolean; after: boolean };
  takesDropsInGaps: boolean;
  truncatesNames: boolean;
  controlsBelowName(card: Item): boolean;
}

/** One item below the other. */
export const plainLayout = (): CardListLayout<unknown> => ({
  listClass: 'space-y-2',
  spanOf: () => '',
  axisOf: () => 'y',
  marksAt: ({ dropTarget, dropLast }) => ({ before: dropTarget, after: dropLast }),
  takesDropsInGaps: false,
  truncatesNames: false,
  controlsBelowName: () => false,
});
