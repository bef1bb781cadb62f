import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { asksForANewItem } from '@velmora/shell/new-item-request';
import { useAppLeaving } from '@velmora/hooks/shared/app-leaving-context';
import { useContext, useEffect, useState } from 'react';
import { UNSAFE_DataRouterContext as DataRouterContext, useLocation, useNavigate } from 'react-router';

/**
 * Makes the new item that the address asks for, once the app is `ready` to. `path` is the app's own address for
 * it, or a test of such addresses; the first draw's counts.
 */
export function useNewItemRequest(
  path: string | ((path: string) => boolean),
  ready: boolean,
  start: () => void,
): void {
  const { pathname, search, hash, state, key } = useLocation();
  const navigate = useNavigate();
  const router = useContext(DataRouterContext)?.router;
  // An app on its way out still draws its own last address.
  const isLeaving = useAppLeaving();
  const latestStart = useLatest(start);
  const [isOwn] = useState(() => (typeof path === 'string' ? (shown: string) => shown === path : path));
  const [done] = useState(() => holdValue<string | null>(null));
  const asks = !isLeaving && isOwn(pathname) && asksForANewItem(state);

  useEffect(() => {
    if (!asks || !ready || done.read() === key) return;
    // The router moves before the screens are drawn. If it has left this address already, nothing is made.
    if (router && (router.state.navigation.location ?? router.state.location).key !== key) return;
    done.take(key);
    // First takes the request off the address, so that neither Back, Forward nor a reload asks again.
    void navigate({ pathname, search, hash }, { replace: true });
    latestStart.read()();
  }, [asks, ready, done, key, router, navigate, pathname, search, hash, latestStart]);
}
