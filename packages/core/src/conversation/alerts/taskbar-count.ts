import type { Conversation } from '../conversation';
import { unreadBadgeOf, unreadCountsByTab } from '../list/unread-counts';

/** The unread count on the program's icon. It uses the same rule as the tabs, so that both always change together. */
export function taskbarCountOf(conversations: readonly Conversation[]): number {
  const { internal, external, ai } = unreadCountsByTab(conversations);
  return internal + external + ai;
}

export function taskbarCountLabel(count: number): string | null {
  return unreadBadgeOf(count)?.toString() ?? null;
}
