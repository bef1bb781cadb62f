import { isWritingAhead } from '@velmora/core/web/write-ahead';
import { CHAT, startWritingIn } from '@velmora/hooks/shared/open-to-write';
import { useEffect } from 'react';
import { useLocation } from 'react-router';

/**
 * A link, a notification or a step back may lead to a chat that is still being opened. Its send box takes what the person has
 * written until then, once the app shows the chat that the address names, which `isThere` tells.
 */
export function useWordsAheadOfChat(isThere: boolean): void {
  const { key } = useLocation();
  useEffect(() => {
    if (isThere && isWritingAhead()) startWritingIn(CHAT);
  }, [isThere, key]);
}
