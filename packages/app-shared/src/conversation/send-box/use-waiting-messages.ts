import { siteNow } from '@velmora/core/time/site-time';
import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import { useEffect, useEffectEvent } from 'react';
import type { UnsentMessage } from './unsent-messages';
import { useUnsentIn, useUnsentMessages } from './use-unsent-messages';

/**
 * A message that the person sends before the chat can take it leaves the box all the same, and waits in the list. Returns the
 * function that sends a message, or lets it wait for its turn.
 */
export function useWaitingMessages(
  { place, conversationId }: Pick<UnsentMessage, 'place' | 'conversationId'>,
  isReady: boolean,
  deliver: (message: ChatSend) => void,
): (message: ChatSend) => void {
  const unsent = useUnsentMessages();
  const next = useUnsentIn(place).find(({ reason }) => reason === null);

  const deliverNext = useEffectEvent((waiting: UnsentMessage) => {
    if (!unsent.getState().messages.includes(waiting)) return;
    unsent.getState().remove(waiting);
    deliver(waiting.message);
  });
  useEffect(() => {
    if (isReady && next) deliverNext(next);
  }, [isReady, next]);

  return (message) => {
    if (isReady && !next) deliver(message);
    else
      unsent
        .getState()
        .add({ place, conversationId, message, reason: null, sentAt: siteNow().toISOString() });
  };
}
