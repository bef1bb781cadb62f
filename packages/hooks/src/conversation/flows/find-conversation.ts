import type { Conversation } from '@velmora/core/conversation/conversation';
import { isHumanConversationType } from '@velmora/core/conversation/list/conversation-list';
import { readConversation } from '@velmora/core/conversation/requests/conversation-requests';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { readConversationById } from '@velmora/sync/conversation/conversation-reads';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

const READ_AGAIN_AFTER_MS = 500;

export interface FindConversationOptions {
  /** Whether to wait a moment for the row to sync before the site is asked. */
  waitOnce?: boolean;
  timers?: Pick<Timers, 'after'>;
}

/**
 * Looks for an internal or customer conversation on the device and then on the site. Rejects if the site does not
 * respond.
 */
export async function findConversation(
  { http, currentUser }: ChatParts,
  chat: ConversationChatStore,
  id: string,
  { waitOnce = false, timers = systemTimers }: FindConversationOptions = {},
): Promise<Conversation | null> {
  const readLocally = async () => {
    const reader = chat.getState().localChatStore();
    return reader && readConversationById(reader.queryBuilder(), id, currentUser.id).catch(() => null);
  };

  let found = await readLocally();
  if (!found && waitOnce) {
    await new Promise<void>((resolve) => timers.after(READ_AGAIN_AFTER_MS, resolve));
    found = await readLocally();
  }
  if (!found && chat.getState().online) found = await readConversation(http, id);
  return isHumanConversationType(found?.type) ? found : null;
}
