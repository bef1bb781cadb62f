import type { IconName } from '@velmora/core/look/icons';

/** The three types of lists, each with the node type of its items. */
export const ITEM_OF = { bulletList: 'listItem', orderedList: 'listItem', taskList: 'taskItem' } as const;

export type ListKind = keyof typeof ITEM_OF;

export const LISTS: readonly string[] = Object.keys(ITEM_OF);
export const ITEMS: readonly string[] = ['listItem', 'taskItem'];

/** The names and icons of the lists, which are the same in the block list and in the tool bar. */
export const LIST_KINDS = {
  bulletList: { label: '項目清單', icon: 'bulletList' },
  orderedList: { label: '數字清單', icon: 'orderedList' },
  taskList: { label: '待辦清單', icon: 'checklist' },
} as const satisfies Record<ListKind, { label: string; icon: IconName }>;

export function isListKind(name: string): name is ListKind {
  return LISTS.includes(name);
}
