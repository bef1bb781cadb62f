import type { Conversation } from '../conversation';
import { serverTimeMs } from '../format';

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

function activityMs(conversation: Conversation): number {
  return serverTimeMs(getConversationActivityTime(conversation)) ?? 0;
}
