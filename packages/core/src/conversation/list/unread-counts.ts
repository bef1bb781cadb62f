/*
 * Adds up unread messages per conversation type and turns a count into what a badge shows, where
 * null means no badge.
 */
import type { Conversation, UnreadCounts } from '../conversation';

type Counted = Pick<Conversation, 'type' | 'unread_count' | 'is_archived'>;

export function unreadBadgeOf(count: number | null | undefined): number | '99+' | null {
  if (!count || count < 0) return null;
  return count > 99 ? '99+' : count;
}

export function sumUnreadCountsByType(conversations: readonly Counted[]): UnreadCounts {
  const totals = { internal: 0, ai: 0, external: 0 };
  for (const { type, unread_count: count } of conversations) {
    // `totals` has three keys. Adding to a type outside them would create a NaN entry, so such
    // rows are skipped, as are counts that are not positive.
    if (count > 0 && Object.hasOwn(totals, type)) totals[type] += count;
  }
  return totals;
}

/** Archived conversations are muted, so they are not counted. */
export function unreadCountsByTab(conversations: readonly Counted[]): UnreadCounts {
  return sumUnreadCountsByType(conversations.filter((conversation) => !conversation.is_archived));
}
