import type { DropSide } from '../../drag/drag-list';
import type { DragAxis } from '../../drag/drag-steps';

/** What one item of the list knows of a drag over it. */
export interface ItemDrag {
  /** The drop lands before this item. */
  dropTarget: boolean;
  /** This is the last item, and the drop lands after it. */
  dropLast: boolean;
  /** The side of this item on which the pointer is. */
  dropSide: DropSide | null;
}

/** How a list of shown cards and, under a divider, of hidden ones is arranged. */
export interface CardListLayout<Item> {
  listClass: string;
  /** The item's share of the list's columns. Null stands for the line which says that no card is hidden. */
  spanOf(item: Item | null): string;
  /** The way along which a drop lands before or after the item. */
  axisOf(item: Item): DragAxis;
  marksAt(drag: ItemDrag, position: number, length: number): { before: boolean; after: boolean };
  takesDropsInGaps: boolean;
  truncatesNames: boolean;
  controlsBelowName(card: Item): boolean;
}

/** One card under the other. */
export const plainLayout = (): CardListLayout<unknown> => ({
  listClass: 'space-y-2',
  spanOf: () => '',
  axisOf: () => 'y',
  marksAt: ({ dropTarget, dropLast }) => ({ before: dropTarget, after: dropLast }),
  takesDropsInGaps: false,
  truncatesNames: false,
  controlsBelowName: () => false,
});
