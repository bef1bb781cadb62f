import { NEEDS_CONNECTION, type NeedsConnection } from '@velmora/core/ai-agent/needs-connection';
import { readAiConversation } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { systemTimers } from '@velmora/core/time/timers';
import { readAiConversationById } from '@velmora/sync/ai-agent/ai-conversation-reads';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiChatStore } from '../store/ai-chat-state';

/** Just after the start, the conversation may not be synced yet, so the device is read again after this time. */
export const READ_AGAIN_AFTER_MS = 500;

/** Looks for the conversation on the device, then on the site. */
export async function findAiConversation(
  { http, timers = systemTimers }: Pick<AiChatParts, 'http' | 'timers'>,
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

/** Also returns null if the local database cannot be read. */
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
