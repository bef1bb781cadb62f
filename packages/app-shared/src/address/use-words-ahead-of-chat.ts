import { isWritingAhead } from '@velmora/core/web/write-ahead';
import { CHAT, startWritingIn } from '@velmora/hooks/shared/open-to-write';
import { useEffect } from 'react';
import { useLocation } from 'react-router';

/**
 * While the chat of a link, a notification or a step back is still being opened, the person can already type. The send
 * box takes that text when `isThere` is true, which means that the app shows the chat that the address names.
 */
export function useWordsAheadOfChat(isThere: boolean): void {
  const { key } = useLocation();
  useEffect(() => {
    if (isThere && isWritingAhead()) startWritingIn(CHAT);
  }, [isThere, key]);
}
