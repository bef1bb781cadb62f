import { createLateRows } from '@velmora/core/async/late-rows';
import type { Conversation } from '@velmora/core/conversation/conversation';

type Mark = 'is_starred' | 'visibility';
type MarkedRow = Pick<Conversation, 'id'> & Partial<Pick<Conversation, Mark>>;

const rowsOfChats = new WeakMap<object, ReturnType<typeof createLateRows>>();

/** Must be called when a mark is set here. `chat` is the store of the open chat. */
export function rememberOwnMark(chat: object, row: MarkedRow, mark: Mark): void {
  const lateRows = rowsOfChats.get(chat) ?? createLateRows();
  rowsOfChats.set(chat, lateRows);
  lateRows.pressed(`${mark} ${row.id}`, String(row[mark]));
}

/** Whether a mark that has changed by sync is only that of an own earlier press. */
export const isLateOwnMark = (chat: object, row: MarkedRow, mark: Mark): boolean =>
  rowsOfChats.get(chat)?.isLate(`${mark} ${row.id}`, String(row[mark])) ?? false;
