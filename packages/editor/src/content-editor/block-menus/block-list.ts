import type { SlashItem } from '../slash-items';

/** What a list is anchored to. A list moves only when it is handed another object. */
export interface ListReference {
  getBoundingClientRect(): Readonly<Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>>;
}

export interface CaretCoords {
  left: number;
  top: number;
  bottom: number;
}

/** The state of one drawn list of block rows. */
export interface BlockList {
  open: boolean;
  items: readonly SlashItem[];
  /** The picked row, or -1 for none. */
  index: number;
  /** The key of the row of the caret's block. */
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
