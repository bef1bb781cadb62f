import type { Conversation } from '@velmora/core/conversation/conversation';
import {
  toggleConversationArchive,
  toggleConversationStar,
} from '@velmora/core/conversation/requests/conversation-requests';
import { atPress } from '@velmora/core/web/press/at-press';
import { rememberOwnMark } from '../../chat/own-marks';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

type Site = Pick<ChatParts, 'http'>;
type ToggleKind = 'star' | 'archive';

const togglesInFlight = new WeakMap<ConversationChatStore, Set<string>>();

/** The star is shown at once, and removed again if the site refuses it. */
export function toggleOpenConversationStar({ http }: Site, chat: ConversationChatStore): Promise<void> {
  const show = (open: Conversation, is_starred: boolean) =>
    chat.getState().setActiveConversation({ ...open, is_starred });
  return toggleOpen(
    chat,
    'star',
    async (pressedIn) => {
      const { id, is_starred } = pressedIn;
      show(pressedIn, !is_starred);
      rememberOwnMark(chat, { id, is_starred: !is_starred }, 'is_starred');
      return (await toggleConversationStar(http, id, !is_starred)) ?? is_starred;
    },
    show,
  );
}

/**
 * The conversation is closed when it is archived, unless the person is already doing something else in it. It stays
 * open when it is taken out of the archive.
 */
export function toggleOpenConversationArchive({ http }: Site, chat: ConversationChatStore): Promise<void> {
  const press = atPress();
  return toggleOpen(
    chat,
    'archive',
    ({ id, is_archived }) => toggleConversationArchive(http, id, !is_archived),
    (open, is_archived) => {
      if (is_archived && press.isStillWaiting()) chat.getState().clearActiveConversation();
      else chat.getState().setActiveConversation({ ...open, is_archived });
    },
  );
}

/** Each request reverses the mark on the site, so a double click must only send one. */
export async function toggleOnce(
  chat: ConversationChatStore,
  kind: ToggleKind,
  conversationId: string,
  send: () => Promise<void>,
): Promise<void> {
  const inFlight = togglesInFlight.get(chat) ?? new Set();
  togglesInFlight.set(chat, inFlight);
  const key = `${kind}:${conversationId}`;
  if (inFlight.has(key)) return;
  inFlight.add(key);
  await send().finally(() => inFlight.delete(key));
}

async function toggleOpen(
  chat: ConversationChatStore,
  kind: ToggleKind,
  request: (conversation: Conversation) => Promise<boolean | null>,
  show: (stillOpen: Conversation, stored: boolean) => void,
): Promise<void> {
  const pressedIn = chat.getState().activeConversation;
  if (!pressedIn) return;
  const { id } = pressedIn;
  await toggleOnce(chat, kind, id, async () => {
    const stored = await request(pressedIn);
    const open = chat.getState().activeConversation;
    if (stored !== null && open?.id === id) show(open, stored);
  });
}
