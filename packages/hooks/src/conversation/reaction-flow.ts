import type { PickerPlace } from '@velmora/core/conversation/reactions/reaction-picker-place';
import { addReaction, removeReaction } from '@velmora/core/conversation/requests/message-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RequestOutcome } from '@velmora/core/http/request-outcome';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { isReactionGone } from '@velmora/sync/conversation/own-reaction';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { waitForTable } from '@velmora/sync/local-chat-store/wait-for-local-rows';
import { createStore } from 'zustand/vanilla';

/** The time until the picker has closed. The reaction is only added then, because it may move the messages. */
export const CHOICE_DELAY_MS = 50;

/** After this time, a removed reaction that is still shown counts as given again, such as on another device. */
const REMOVAL_SHOWN_WITHIN_MS = 5000;

export const REACTION_FAILED_WORDS = '表情沒有更新，請再試一次';

export interface ReactionFlow {
  picker: { messageId: string; place: PickerPlace } | null;
  openPicker: (messageId: string, place: PickerPlace) => void;
  closePicker: () => void;
  choose: (emoji: string) => Promise<void>;
  /** `reacted` tells whether the person wants to add or remove the reaction. */
  toggle: (messageId: string, emoji: string, reacted: boolean) => Promise<void>;
}

export interface ReactionFlowParts {
  http: HttpClient;
  personId: string;
  /** Has the synced reactions. */
  reader: () => LocalChatReader | null;
  /** Called with a message for the person. */
  showRefusal: (words: string) => void;
  timers?: Pick<Timers, 'after'>;
}

/** Adds and removes reactions. It changes no messages, because reactions appear by sync. */
export function createReactionFlow({
  http,
  personId,
  reader,
  showRefusal,
  timers = systemTimers,
}: ReactionFlowParts) {
  /** The reactions that are being changed. Pressing one of them again has no effect. */
  const changing = new Set<string>();

  const showFailure = (outcome: RequestOutcome<void>) => {
    if (outcome.ok) return;
    showRefusal(outcome.refusal ?? REACTION_FAILED_WORDS);
  };

  /** Ends when the reaction is no longer shown. Before that, another press on it would bring it back. */
  async function remove(messageId: string, emoji: string): Promise<void> {
    const database = reader()?.powerSync() ?? null;
    const isGone = async () => database !== null && isReactionGone(database, { messageId, emoji, personId });
    if (await isGone().catch(() => false)) return;
    const outcome = await removeReaction(http, messageId, emoji, isGone);
    showFailure(outcome);
    if (!outcome.ok) return;
    const late = new AbortController();
    const stop = timers.after(REMOVAL_SHOWN_WITHIN_MS, () => late.abort());
    await waitForTable(database, 'chat_message_reactions', isGone, late.signal).catch((error: unknown) =>
      console.warn('[chat] the reactions could not be read:', error),
    );
    stop();
  }

  return createStore<ReactionFlow>((set, get) => ({
    picker: null,
    openPicker: (messageId, place) => set({ picker: { messageId, place } }),
    closePicker: () => set({ picker: null }),

    async choose(emoji) {
      const { picker } = get();
      set({ picker: null });
      if (!picker || emoji === '') return;
      await new Promise<void>((resolve) => timers.after(CHOICE_DELAY_MS, resolve));
      showFailure(await addReaction(http, picker.messageId, emoji));
    },

    async toggle(messageId, emoji, reacted) {
      const pressed = `${messageId} ${emoji}`;
      if (get().picker || changing.has(pressed)) return;
      changing.add(pressed);
      if (reacted) showFailure(await addReaction(http, messageId, emoji));
      else await remove(messageId, emoji);
      changing.delete(pressed);
    },
  }));
}
