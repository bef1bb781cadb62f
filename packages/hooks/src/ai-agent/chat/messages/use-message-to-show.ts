import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../../../shared/use-latest';
import { useAiChat, useAiChatStores } from '../ai-chat-context';

/** When the person opens a search hit, calls `show` with the id of its message as soon as that is in the list. */
export function useMessageToShow(show: (messageId: string) => void): void {
  const { chat, messages } = useAiChatStores();
  const wanted = useAiChat((state) => state.messageToShow);
  const isListed = useStore(
    messages,
    (state) => wanted !== null && state.messages.some(({ id }) => id === wanted.messageId),
  );
  const latestShow = useLatest(show);

  useEffect(() => {
    if (!wanted || !isListed) return;
    latestShow.read()(wanted.messageId);
    chat.getState().messageShown();
  }, [chat, wanted, isListed, latestShow]);
}
