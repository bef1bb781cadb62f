import { useEffect, useEffectEvent, useState } from 'react';

/**
 * Remembers that the person wanted to send while the chat was still opening, and sends once it is open. If the text was
 * changed by then, it stays in the box.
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
