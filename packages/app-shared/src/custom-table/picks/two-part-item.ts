import {
  dropSideOf,
  isDragging,
  isDropLast,
  isDropTarget,
  type DragListState,
} from '@velmora/core/drag/drag-list';
import type { CardListLayout } from '@velmora/core/custom-table/field-layout/card-list-layout';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useStore } from 'zustand';

export interface ListedCard {
  kind: 'card';
  key: string;
  name: string;
}

export interface ListDivider {
  kind: 'divider';
  key: string;
}

export type ListItem<Card extends ListedCard = ListedCard> = Card | ListDivider;

/** The position of an item in its list. */
export interface ItemPlace<Item> {
  /** `position` and `length` count all items, including the divider. */
  position: number;
  length: number;
  drag: DragList;
  layout: CardListLayout<Item>;
}

/** The marks are read separately, so that an item is rendered again only when one of its own changes. */
export function useDropMarks<Item>({ drag, layout, position, length }: ItemPlace<Item>) {
  const marksOf = (state: DragListState) =>
    layout.marksAt(
      {
        dropTarget: isDropTarget(state, position),
        dropLast: isDropLast(state, position, length),
        dropSide: dropSideOf(state, position),
      },
      position,
      length,
    );
  return {
    dragging: useStore(drag.store, (state) => isDragging(state, position)),
    before: useStore(drag.store, (state) => marksOf(state).before),
    after: useStore(drag.store, (state) => marksOf(state).after),
  };
}
