import type { Conversation } from '../../conversation/conversation';

/** Stands for the id of a conversation that the site has not made yet. */
export const DRAFT_CONVERSATION_ID = '__draft__';

/** The two apps that draw the AI chat. Each lists and alerts only its own conversations. */
export type AiChatAppName = 'ai-agent' | 'coding';

/** A conversation that could not be read counts as the AI agent's. */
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

/** The open conversation's id when it has the Built-in Browser, which a Coding Conversation never has. */
export function browserConversationId(chat: { activeConversation: Conversation | null }): string | null {
  return isOfApp(chat.activeConversation, 'ai-agent') ? openTaskConversationId(chat) : null;
}

/** The open conversation is a copy made when it was opened. Its synced row is newer, where there is one. */
export function openConversationRow(
  open: Conversation | null,
  rows: readonly Conversation[],
): Conversation | null {
  return open && (rows.find((row) => row.id === open.id) ?? open);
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
