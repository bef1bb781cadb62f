import type { Read } from '../async/read';
import type { ActionMenuAct } from './action-menu-row';

/** What a menu shows until its rows are read: 讀取中…, or the error and 再試一次. Without it, there would seem to be none. */
export function unreadMenuRows(read: Read<unknown>): ActionMenuAct[] {
  if (read.state === 'loaded') return [];
  if (read.state === 'reading') return [{ key: 'unread', label: '讀取中…', disabled: true }];
  return [
    { key: 'unread', label: read.words, disabled: true },
    ...(read.again ? [{ key: 'again', label: '再試一次', keepsOpen: true, run: read.again }] : []),
  ];
}
