import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Remembers a send that was asked for while the chat was still opening, and makes it once the chat is open. If the
 * person has changed the words by then, they stay in the box.
 */
export function useEarlySend(opening: boolean, words: string, send: () => void) {
  const [askedWords, setAskedWords] = useState<string | null>(null);
  if (askedWords !== null && askedWords !== words) setAskedWords(null);

  const sendIfAsked = useEffectEvent(() => {
    if (askedWords !== null) send();
  });
  useEffect(() => {
    if (!opening) sendIfAsked();
  }, [opening]);

  return {
    isWaiting: opening && askedWords !== null,
    askToSend: opening ? () => setAskedWords(words) : send,
  };
}
