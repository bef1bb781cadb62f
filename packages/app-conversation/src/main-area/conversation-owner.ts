import type { TextOwner } from '@velmora/app-shared/conversation/send-box/lost-places';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { readOwnConversation } from '@velmora/sync/conversation/conversation-reads';

/**
 * The owner of the text in the send boxes of the conversation and its threads. If the person is removed from the
 * conversation, their unsent text is offered for copying.
 */
export const conversationOwner = (conversation: Conversation): TextOwner => ({
  id: conversation.id,
  whyGone: async (queries, personId) =>
    (await readOwnConversation(queries, conversation.id, personId))
      ? null
      : `你已不在「${getDisplayTitle(conversation, [], personId)}」裡`,
});
