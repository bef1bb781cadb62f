import type { Read } from '../async/read';
import type { ActionMenuAct } from './action-menu-row';

/**
 * What a menu shows in place of rows that are read: that they are being read, or why they could not be, with another
 * try. Without it, the menu would look as if there were none.
 */
export function unreadMenuRows(read: Read<unknown>): ActionMenuAct[] {
  if (read.state === 'loaded') return [];
  if (read.state === 'reading') return [{ key: 'unread', label: '讀取中…', disabled: true }];
  return [
    { key: 'unread', label: read.words, disabled: true },
    ...(read.again ? [{ key: 'again', label: '再試一次', keepsOpen: true, run: read.again }] : []),
  ];
}
