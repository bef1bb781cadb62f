import { stopWritingAhead } from '@velmora/core/web/write-ahead';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { asksForANewItem } from '@velmora/shell/new-item-request';
import { useAppLeaving } from '@velmora/hooks/shared/app-leaving-context';
import { useContext, useEffect, useState } from 'react';
import { UNSAFE_DataRouterContext as DataRouterContext, useLocation, useNavigate } from 'react-router';

/**
 * Creates the new item that the address asks for, once the app is `ready`. `path` is the app's address for such
 * requests, or a function that recognises them. Only its first value is used. `start` returns whether the person can
 * write in the new item at once.
 */
export function useNewItemRequest(
  path: string | ((path: string) => boolean),
  ready: boolean,
  start: () => boolean,
): void {
  const { pathname, search, hash, state, key } = useLocation();
  const navigate = useNavigate();
  const router = useContext(DataRouterContext)?.router;
  // An app that is being left is still rendered with its own last address.
  const isLeaving = useAppLeaving();
  const latestStart = useLatest(start);
  const [isOwn] = useState(() => (typeof path === 'string' ? (shown: string) => shown === path : path));
  const [handledKey] = useState(() => holdValue<string | null>(null));
  const isRequested = !isLeaving && isOwn(pathname) && asksForANewItem(state);

  useEffect(() => {
    if (!isRequested || !ready || handledKey.read() === key) return;
    // The router moves before the screens are rendered. If it has left this address already, nothing is created.
    if (router && (router.state.navigation.location ?? router.state.location).key !== key) return;
    handledKey.set(key);
    // The request is removed from the address first, so that Back, Forward and a reload don't repeat it.
    void navigate({ pathname, search, hash }, { replace: true });
    if (!latestStart.read()()) stopWritingAhead();
  }, [isRequested, ready, handledKey, key, router, navigate, pathname, search, hash, latestStart]);
}
