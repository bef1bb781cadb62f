import type { PickerPlace } from '@velmora/core/conversation/reactions/reaction-picker-place';
import { addReaction, toggleReaction } from '@velmora/core/conversation/requests/message-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RequestOutcome } from '@velmora/core/http/request-outcome';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore } from 'zustand/vanilla';

/** The time until the picker has closed. The reaction is only added then, because it may move the messages. */
export const CHOICE_DELAY_MS = 50;

export const REACTION_FAILED_WORDS = '表情沒有更新，請再試一次';

export interface ReactionFlow {
  picker: { messageId: string; place: PickerPlace } | null;
  openPicker: (messageId: string, place: PickerPlace) => void;
  closePicker: () => void;
  choose: (emoji: string) => Promise<void>;
  /** `reacted` tells whether the person wants to add or remove the reaction. */
  toggle: (messageId: string, emoji: string, reacted: boolean) => Promise<void>;
}

/** Adds and removes reactions. It changes no messages, because reactions appear by sync. */
export function createReactionFlow({
  http,
  showRefusal,
  timers = systemTimers,
}: {
  http: HttpClient;
  /** Called with a message for the person. */
  showRefusal: (words: string) => void;
  timers?: Pick<Timers, 'after'>;
}) {
  /** The reactions that are being saved. Pressing the same one again has no effect until then. */
  const unanswered = new Set<string>();

  const showFailure = (outcome: RequestOutcome<void>) => {
    if (outcome.ok) return;
    showRefusal(outcome.refusal ?? REACTION_FAILED_WORDS);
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
      showFailure(await addReaction(http, picker.messageId, emoji));
    },

    async toggle(messageId, emoji, reacted) {
      const pressed = `${messageId} ${emoji}`;
      if (get().picker || unanswered.has(pressed)) return;
      unanswered.add(pressed);
      const outcome = await toggleReaction(http, messageId, emoji, reacted);
      unanswered.delete(pressed);
      showFailure(outcome);
    },
  }));
}
