import type { Conversation } from '../conversation';
import { unreadBadgeOf, unreadCountsByTab } from '../list/unread-counts';

/** Counted by the rule of the tabs, so that the tabs and the program's button always change together. */
export function taskbarCountOf(conversations: readonly Conversation[]): number {
  const { internal, external, ai } = unreadCountsByTab(conversations);
  return internal + external + ai;
}

export function taskbarCountLabel(count: number): string | null {
  return unreadBadgeOf(count)?.toString() ?? null;
}
