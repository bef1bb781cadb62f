import type { Conversation } from '../conversation';
import { serverTimeMs } from '../../time/time-words';

/** `updated_at` also moves on a rename, which must not lift a conversation to the top. */
export function getConversationActivityTime(conversation: Conversation): string {
  return conversation.last_message_at || conversation.created_at || conversation.updated_at;
}

/** Starred first, then the latest activity. The id breaks ties, so rows do not swap between two reads. */
export function conversationSortComparator(first: Conversation, second: Conversation): number {
  return (
    Number(second.is_starred) - Number(first.is_starred) ||
    activityMs(second) - activityMs(first) ||
    first.id.localeCompare(second.id)
  );
}

/** A list is sorted at each new message. A conversation's object never changes, so its time is parsed once. */
const parsedActivity = new WeakMap<Conversation, number>();

export function activityMs(conversation: Conversation): number {
  const ms = parsedActivity.get(conversation) ?? serverTimeMs(getConversationActivityTime(conversation)) ?? 0;
  parsedActivity.set(conversation, ms);
  return ms;
}
