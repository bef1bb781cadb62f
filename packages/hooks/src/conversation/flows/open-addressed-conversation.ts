import type { ConversationPage } from '@velmora/core/conversation/address/conversation-address';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { logError } from '@velmora/core/http/log-error';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import type { ConversationListStore } from '../visit/conversation-list-store';
import { findConversation } from './find-conversation';

/** The result of opening the conversation in the address. */
export type ConversationEntry =
  /** The address contains no conversation. */
  | 'list'
  | 'opened'
  | 'missing'
  /** The conversation is not on the device, and the site cannot be reached. */
  | 'offline'
  /** The request to the site has failed. */
  | 'not-read'
  /** Something else was opened or closed meanwhile. */
  | 'superseded';

/** Opens the conversation with which a visit begins. */
export async function enterConversationChat(
  parts: ChatParts,
  chat: ConversationChatStore,
  conversationId: string | null,
): Promise<ConversationEntry> {
  if (!conversationId) return close(chat);
  if (conversationId === chat.getState().activeConversation?.id) {
    // The conversation is still open from the last visit, and may have new messages.
    void chat.getState().markOpenConversationRead();
    return 'opened';
  }
  return openWhenFound(chat, findConversation(parts, chat, conversationId, { waitOnce: true }));
}

/** Opens the conversation in the address after Back, Forward or a link. */
export async function followAddressedConversation(
  parts: ChatParts,
  chat: ConversationChatStore,
  list: ConversationListStore,
  { conversationId }: ConversationPage,
): Promise<ConversationEntry> {
  if (!conversationId) return close(chat);
  const listed = list.getState().conversations.find(({ id }) => id === conversationId);
  if (!listed) return openWhenFound(chat, findConversation(parts, chat, conversationId));
  void chat.getState().selectConversation(listed);
  return 'opened';
}

function close(chat: ConversationChatStore): ConversationEntry {
  chat.getState().clearActiveConversation();
  return 'list';
}

const NOT_READ = 'not-read' as const;

async function openWhenFound(
  chat: ConversationChatStore,
  finding: Promise<Conversation | null>,
): Promise<ConversationEntry> {
  const isCurrent = chat.getState().startPendingOpen();
  const found = await finding.catch((error: unknown) => {
    logError('Error fetching conversation:', error);
    return NOT_READ;
  });
  if (!isCurrent()) return 'superseded';
  if (found === NOT_READ) return chat.getState().online ? NOT_READ : 'offline';
  if (!found) return chat.getState().online ? 'missing' : 'offline';
  // oxlint-disable-next-line velmora/late-move -- the conversation is in the address, and nothing was opened since.
  void chat.getState().selectConversation(found);
  return 'opened';
}
