import type { SlashItem } from '../slash-items';

/** The position to which a list is anchored. A list only moves if it gets another object. */
export interface ListReference {
  getBoundingClientRect(): Readonly<Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>>;
}

export interface CaretCoords {
  left: number;
  top: number;
  bottom: number;
}

/** The state of one open list of block types. */
export interface BlockList {
  open: boolean;
  items: readonly SlashItem[];
  /** The index of the selected row, or -1 for none. */
  index: number;
  /** The key of the row with the type of the caret's block. */
  activeKey: string | null;
  reference?: ListReference;
  side?: 'bottom' | 'right';
  align?: 'start';
}

export function closedBlockList(items: readonly SlashItem[]): BlockList {
  return { open: false, items, index: -1, activeKey: null };
}

export function placedBlockList(
  list: BlockList,
  reference: ListReference,
  side?: BlockList['side'],
  align?: BlockList['align'],
): BlockList {
  return { ...list, open: true, reference, side, align };
}

export function caretReference({ left, top, bottom }: CaretCoords): ListReference {
  return { getBoundingClientRect: () => ({ left, top, width: 0, height: bottom - top }) };
}

export function blockListRowId(listId: string, key: string): string {
  return `${listId}-${key}`;
}
