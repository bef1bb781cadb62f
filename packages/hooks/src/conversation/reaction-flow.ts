import type { PickerPlace } from '@velmora/core/conversation/reactions/reaction-picker-place';
import { addReaction, toggleReaction } from '@velmora/core/conversation/requests/message-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore } from 'zustand/vanilla';

/** The picker is gone before the reaction can change the layout under it. */
export const CHOICE_DELAY_MS = 50;

export interface ReactionFlow {
  picker: { messageId: string; place: PickerPlace } | null;
  openPicker: (messageId: string, place: PickerPlace) => void;
  closePicker: () => void;
  choose: (emoji: string) => Promise<void>;
  toggle: (messageId: string, emoji: string) => Promise<void>;
}

/** The reactions of one screen of messages. It changes no message: a reaction comes back through the sync. */
export function createReactionFlow({
  http,
  timers = systemTimers,
}: {
  http: HttpClient;
  timers?: Pick<Timers, 'after'>;
}) {
  /** The site turns a reaction over at each request, so an impatient second press would take the first one back. */
  const unanswered = new Set<string>();

  return createStore<ReactionFlow>((set, get) => ({
    picker: null,
    openPicker: (messageId, place) => set({ picker: { messageId, place } }),
    closePicker: () => set({ picker: null }),

    async choose(emoji) {
      const { picker } = get();
      set({ picker: null });
      if (!picker || emoji === '') return;
      await new Promise<void>((resolve) => timers.after(CHOICE_DELAY_MS, resolve));
      await addReaction(http, picker.messageId, emoji);
    },

    async toggle(messageId, emoji) {
      const pressed = `${messageId} ${emoji}`;
      if (get().picker || unanswered.has(pressed)) return;
      unanswered.add(pressed);
      await toggleReaction(http, messageId, emoji);
      unanswered.delete(pressed);
    },
  }));
}
