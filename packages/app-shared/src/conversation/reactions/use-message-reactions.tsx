/*
 * Connects the reaction flow's store to React. The store holds the picker's state, the two actions
 * write to it, and the hook turns its `picker` into an element whose choice goes back to the
 * store.
 */
import { reactionPickerPlace } from '@velmora/core/conversation/reactions/reaction-picker-place';
import { createReactionFlow, type ReactionFlowParts } from '@velmora/hooks/conversation/reaction-flow';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { ReactionPicker } from './reaction-picker';

/** The reactions for one screen of messages. The screen must render `picker`. The two functions never change. */
export function useMessageReactions(parts: Omit<ReactionFlowParts, 'showRefusal'>) {
  const showRefusal = useRefusalToast();
  // The initializer runs once, so the store keeps the `parts` of the first render. Values passed
  // on later renders do not reach it.
  const [flow] = useState(() => createReactionFlow({ ...parts, showRefusal }));
  const { picker, closePicker, choose } = useStore(flow);

  const actions = useMemo(
    () => ({
      // The window is measured at each press, so the place fits its current size.
      openPicker: (box: DOMRect, messageId: string) =>
        flow
          .getState()
          .openPicker(messageId, reactionPickerPlace(box, { width: innerWidth, height: innerHeight })),
      toggleReaction: (messageId: string, emoji: string, reacted: boolean) =>
        void flow.getState().toggle(messageId, emoji, reacted),
    }),
    [flow],
  );

  return {
    ...actions,
    picker: picker && (
      <ReactionPicker place={picker.place} onClose={closePicker} onSelect={(name) => void choose(name)} />
    ),
  };
}
