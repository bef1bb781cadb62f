import type { Conversation } from '../conversation';
import { serverTimeMs } from '../../time/time-words';

/**
 * The time by which conversations are sorted. `updated_at` comes last, because it also changes with a rename, which
 * must not move a conversation to the top.
 */
export function getConversationActivityTime(conversation: Conversation): string {
  return conversation.last_message_at || conversation.created_at || conversation.updated_at;
}

/** Starred conversations first, then the most recent activity. */
export function conversationSortComparator(first: Conversation, second: Conversation): number {
  return Number(second.is_starred) - Number(first.is_starred) || byActivity(first, second);
}

/** The most recent activity first. The id decides between equal times, so that rows do not change places. */
export function byActivity(first: Conversation, second: Conversation): number {
  return activityMs(second) - activityMs(first) || first.id.localeCompare(second.id);
}

/**
 * The parsed time of each conversation. The list is sorted again with each new message, and conversation objects never
 * change.
 */
const parsedActivity = new WeakMap<Conversation, number>();

function activityMs(conversation: Conversation): number {
  const ms = parsedActivity.get(conversation) ?? serverTimeMs(getConversationActivityTime(conversation)) ?? 0;
  parsedActivity.set(conversation, ms);
  return ms;
}
