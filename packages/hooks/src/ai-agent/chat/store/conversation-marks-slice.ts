import {
  markAiConversationRead,
  toggleAiConversationArchive,
  toggleAiConversationStar,
} from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { atPress } from '@velmora/core/web/press/at-press';
import { rememberOwnMark } from '../../../chat/own-marks';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from './ai-chat-state';

/** The read, star and archive marks of the open conversation. The list gets them by sync. */
export interface AiConversationMarksSlice {
  /** If offline, the mark is saved later by `backOnline`. */
  markOpenConversationRead(): Promise<void>;
  /** Must be called when the connection returns. */
  backOnline(): Promise<void>;
  toggleStar(): Promise<void>;
  toggleArchive(): Promise<void>;
}

export function createAiConversationMarksSlice({
  http,
  visibility,
}: AiChatParts): AiSliceCreator<AiConversationMarksSlice> {
  /** The conversation that was opened offline and is still to be marked as read. */
  let unmarkedId: string | null = null;
  const stars = createLatestGate();

  return (set, get, chat) => {
    const openId = () => get().activeConversation?.id ?? null;

    return {
      async markOpenConversationRead() {
        const id = openId();
        if (id === null) return;
        unmarkedId = get().online ? null : id;
        if (get().online) await markAiConversationRead(http, id);
      },

      async backOnline() {
        const id = unmarkedId;
        unmarkedId = null;
        if (id !== null && id === openId() && visibility.isVisible()) await get().markOpenConversationRead();
      },

      async toggleStar() {
        const { activeConversation: pressedIn, online } = get();
        if (!pressedIn || !online) return;
        const { id, is_starred: before } = pressedIn;
        set({ activeConversation: { ...pressedIn, is_starred: !before } });
        const isNewest = stars.begin();
        rememberOwnMark(chat, { id, is_starred: !before }, 'is_starred');
        const is_starred = (await toggleAiConversationStar(http, id, !before)) ?? before;
        const open = get().activeConversation;
        // The open conversation may have been read from the site instead of the device, so no sync would update it.
        if (isNewest() && open?.id === id) set({ activeConversation: { ...open, is_starred } });
      },

      async toggleArchive() {
        const { activeConversation: pressedIn, online } = get();
        if (!pressedIn || !online) return;
        const { id } = pressedIn;
        const press = atPress();
        const is_archived = await toggleAiConversationArchive(http, id, !pressedIn.is_archived);
        const open = get().activeConversation;
        if (is_archived === null || open?.id !== id) return;
        if (press.isStillWaiting()) get().clearActiveConversation();
        else set({ activeConversation: { ...open, is_archived } });
      },
    };
  };
}
