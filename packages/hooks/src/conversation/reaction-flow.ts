import type { PickerPlace } from '@velmora/core/conversation/reactions/reaction-picker-place';
import { addReaction, toggleReaction } from '@velmora/core/conversation/requests/message-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RequestOutcome } from '@velmora/core/http/request-outcome';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore } from 'zustand/vanilla';

/** The picker is gone before the reaction can change the layout under it. */
export const CHOICE_DELAY_MS = 50;

export const REACTION_FAILED_WORDS = '表情沒有更新，請再試一次';

export interface ReactionFlow {
  picker: { messageId: string; place: PickerPlace } | null;
  openPicker: (messageId: string, place: PickerPlace) => void;
  closePicker: () => void;
  choose: (emoji: string) => Promise<void>;
  /** `reacted` is what the person wants: to have given it, or not. */
  toggle: (messageId: string, emoji: string, reacted: boolean) => Promise<void>;
}

/** The reactions of one screen of messages. It changes no message: a reaction comes back through the sync. */
export function createReactionFlow({
  http,
  tellRefusal,
  timers = systemTimers,
}: {
  http: HttpClient;
  /** Is given the words for the person. */
  tellRefusal: (words: string) => void;
  timers?: Pick<Timers, 'after'>;
}) {
  /** An impatient second press on a chip that has not changed yet asks for nothing new. */
  const unanswered = new Set<string>();

  const tellOf = (outcome: RequestOutcome<void>) => {
    if (outcome.ok) return;
    tellRefusal(outcome.refusal ?? REACTION_FAILED_WORDS);
  };

  return createStore<ReactionFlow>((set, get) => ({
    picker: null,
    openPicker: (messageId, place) => set({ picker: { messageId, place } }),
    closePicker: () => set({ picker: null }),

    async choose(emoji) {
      const { picker } = get();
      set({ picker: null });
      if (!picker || emoji === '') return;
      await new Promise<void>((resolve) => timers.after(CHOICE_DELAY_MS, resolve));
      tellOf(await addReaction(http, picker.messageId, emoji));
    },

    async toggle(messageId, emoji, reacted) {
      const pressed = `${messageId} ${emoji}`;
      if (get().picker || unanswered.has(pressed)) return;
      unanswered.add(pressed);
      const outcome = await toggleReaction(http, messageId, emoji, reacted);
      unanswered.delete(pressed);
      tellOf(outcome);
    },
  }));
}
