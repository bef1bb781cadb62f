import type { ConversationPage } from '@velmora/core/conversation/address/conversation-address';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { ChatEnvironment } from '../../chat/chat-environment';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import type { ConversationListStore } from '../visit/conversation-list-store';
import { findConversation } from './find-conversation';

/** How the opening of an address ended. */
export type ConversationEntry =
  /** The address named no conversation. */
  | 'list'
  | 'opened'
  | 'missing'
  /** The device does not hold the conversation, and the site could not be asked. */
  | 'offline'
  /** The site was asked and could not say. */
  | 'not-read'
  /** Something else was opened or closed meanwhile. */
  | 'superseded';

/** Opens the conversation that a visit begins on. */
export async function enterConversationChat(
  environment: ChatEnvironment,
  chat: ConversationChatStore,
  conversationId: string | null,
): Promise<ConversationEntry> {
  if (!conversationId) return close(chat);
  if (conversationId === chat.getState().activeConversation?.id) {
    // It was left open by the last visit, and messages may have come since.
    void chat.getState().markOpenConversationRead();
    return 'opened';
  }
  return openWhenFound(chat, findConversation(environment, chat, conversationId, { waitOnce: true }));
}

/** Follows Back, Forward or a link during a visit. */
export async function followAddressedConversation(
  environment: ChatEnvironment,
  chat: ConversationChatStore,
  list: ConversationListStore,
  { conversationId }: ConversationPage,
): Promise<ConversationEntry> {
  if (!conversationId) return close(chat);
  const listed = list.getState().conversations.find(({ id }) => id === conversationId);
  if (!listed) return openWhenFound(chat, findConversation(environment, chat, conversationId));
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
    console.error('Error fetching conversation:', error);
    return NOT_READ;
  });
  if (!isCurrent()) return 'superseded';
  if (found === NOT_READ) return chat.getState().online ? NOT_READ : 'offline';
  if (!found) return chat.getState().online ? 'missing' : 'offline';
  // oxlint-disable-next-line velmora/late-move -- the address names it, and nothing was opened since.
  void chat.getState().selectConversation(found);
  return 'opened';
}
