import type { Conversation } from '../../conversation/conversation';

/** Stands for the id of a conversation that the site has not made yet. */
export const DRAFT_CONVERSATION_ID = '__draft__';

/** The two apps that show the AI chat. Each lists only its own conversations, and alerts only for them. */
export type AiChatAppName = 'ai-agent' | 'coding';

/** A conversation that could not be read counts as one of the AI agent. */
export function isOfApp(conversation: Pick<Conversation, 'is_coding'> | null, app: AiChatAppName): boolean {
  return (conversation?.is_coding === true) === (app === 'coding');
}

export function isTaskConversation(conversation: Pick<Conversation, 'mode'> | null | undefined): boolean {
  return conversation?.mode === 'task';
}

export function openTaskConversationId({
  activeConversation,
}: {
  activeConversation: Conversation | null;
}): string | null {
  return activeConversation && isTaskConversation(activeConversation) ? activeConversation.id : null;
}

/** The id of the open conversation if it can use the Built-in Browser. Coding Conversations cannot. */
export function browserConversationId(chat: { activeConversation: Conversation | null }): string | null {
  return isOfApp(chat.activeConversation, 'ai-agent') ? openTaskConversationId(chat) : null;
}

/**
 * The open conversation as it is now. `open` is a copy from when it was opened, so its synced row is preferred. But a
 * task never becomes a chat again, so a row that still is one is older than the copy.
 */
export function openConversationRow(
  open: Conversation | null,
  rows: readonly Conversation[],
): Conversation | null {
  const row = open && rows.find(({ id }) => id === open.id);
  return row && (isTaskConversation(row) || !isTaskConversation(open)) ? row : open;
}

export function isSharedPublicly(conversation: Pick<Conversation, 'visibility'>): boolean {
  return conversation.visibility === 'public';
}

/** The path of the conversation's Share Page on the site. */
export function aiConversationSharePath(conversationId: string): string {
  return `/ai-conversation/${encodeURIComponent(conversationId)}`;
}

/** The rows of another person's task do not sync, so its panel points to the Share Page instead. */
export function taskPanelSharePath(
  conversationId: string | null,
  creatorId: string | null,
  personId: string,
): string | null {
  return conversationId && creatorId && creatorId !== personId
    ? aiConversationSharePath(conversationId)
    : null;
}
