import { NEEDS_CONNECTION, type NeedsConnection } from '@velmora/core/ai-agent/needs-connection';
import { readAiConversation } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { systemTimers } from '@velmora/core/time/timers';
import { readAiConversationById } from '@velmora/sync/ai-agent/ai-conversation-reads';
import type { AiChatEnvironment } from '../ai-chat-environment';
import type { AiChatStore } from '../store/ai-chat-state';

/** Just after the start, the sync may be about to bring the conversation. */
export const READ_AGAIN_AFTER_MS = 500;

/** Looks on the device first, and then asks the site. */
export async function findAiConversation(
  { http, timers = systemTimers }: Pick<AiChatEnvironment, 'http' | 'timers'>,
  chat: AiChatStore,
  id: string,
  { waitOnce = false } = {},
): Promise<Conversation | NeedsConnection | null> {
  let found = await readLocally(chat, id);
  if (!found && waitOnce) {
    await new Promise<void>((resolve) => timers.after(READ_AGAIN_AFTER_MS, resolve));
    found = await readLocally(chat, id);
  }
  return found ?? (chat.getState().online ? readAiConversation(http, id) : NEEDS_CONNECTION);
}

/** Null also when the device cannot be read. */
export async function readLocally(
  chat: AiChatStore,
  id: string,
  read = readAiConversationById,
): Promise<Conversation | null> {
  try {
    const reader = chat.getState().localChatStore();
    return reader && (await read(reader.queryBuilder(), id));
  } catch (error) {
    console.warn('[ai-app] a conversation could not be read on the device:', error);
    return null;
  }
}
