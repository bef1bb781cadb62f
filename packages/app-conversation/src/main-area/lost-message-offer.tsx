import { useWaitingWords } from '@velmora/app-shared/conversation/send-box/use-box-words';
import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';

/**
 * A conversation closes at once when the person is removed from it, together with its send boxes. This offers the text
 * that was being written. Use `keptAs`, the key of the kept text, as the React key too.
 */
export function LostMessageOffer({ conversation, keptAs }: { conversation: Conversation; keptAs: string }) {
  const { environment, list } = useConversationChatStores();
  const waiting = useWaitingWords(keptAs);
  const offerLostWords = useLostWordsToast();
  const latest = useLatest(() => {
    const words = waiting.getState();
    if (words.trim() === '') return;
    offerLostWords({
      title: `你已不在「${getDisplayTitle(conversation, environment.agents, environment.currentUser.id)}」裡`,
      reason: '正在寫的訊息沒有送出。',
      words,
      copyLabel: '複製訊息',
    });
  });

  useEffect(() => {
    const isListed = (rows: readonly Conversation[]) => rows.some(({ id }) => id === conversation.id);
    return list.subscribe((now, before) => {
      if (now.isKnown && isListed(before.conversations) && !isListed(now.conversations)) latest.read()();
    });
  }, [list, conversation.id, latest]);

  return null;
}
