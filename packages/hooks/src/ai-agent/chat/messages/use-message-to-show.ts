import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../../../shared/use-latest';
import { useAiChat, useAiChatStores } from '../ai-chat-context';

/** Calls `show` with the message that a search hit asked for, as soon as the list holds it. */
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
