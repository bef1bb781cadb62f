import { useAppLeaving } from '@velmora/hooks/shared/app-leaving-context';
import { useContext, useLayoutEffect, useReducer, useState, type ContextType } from 'react';
import { UNSAFE_DataRouterContext as DataRouterContext, useLocation, useNavigate } from 'react-router';
import { createAddressWriter, type AddressSource, type AddressWriter } from './address-writer';

/**
 * Writes the path of an app's own address. The current path is never written again, because Back would then lead to the
 * same page. An app that is being left writes nothing.
 */
export function useAddressWriter(): AddressWriter {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const leaving = useAppLeaving();
  const router = useContext(DataRouterContext)?.router;
  const [writer] = useState(() =>
    createAddressWriter({ pathname, leaving, navigate }, router ? addressOf(router) : null),
  );

  useLayoutEffect(() => writer.drawn({ pathname, leaving, navigate }), [writer, pathname, leaving, navigate]);
  useLayoutEffect(() => writer.mount(), [writer]);
  return writer;
}

/**
 * Calls `moved` at every new address, before it is rendered. An effect would miss a move that is undone at once,
 * because it is never rendered. Call this after `useAddressWriter`, whose `shownPath` is then up to date.
 */
export function useAddressMoves(moved: () => void): void {
  const router = useContext(DataRouterContext)?.router;
  useLayoutEffect(() => router && addressOf(router).onMove(moved), [router, moved]);
}

/**
 * Counts how often the address changed and came back before anything else was rendered. The screen is not rendered
 * again for that, but a store that follows `useAddressMoves` may have acted on the first change.
 */
export function useUndoneMoves(): number {
  const { pathname } = useLocation();
  const router = useContext(DataRouterContext)?.router;
  const [count, increment] = useReducer((before: number) => before + 1, 0);
  useLayoutEffect(() => {
    if (!router) return undefined;
    let hasLeft = false;
    const address = addressOf(router);
    return address.onMove(() => {
      const isHere = address.path() === pathname;
      if (isHere && hasLeft) increment();
      hasLeft = !isHere;
    });
  }, [router, pathname]);
  return count;
}

type Router = NonNullable<ContextType<typeof DataRouterContext>>['router'];

function addressOf(router: Router): AddressSource {
  return {
    path: () => (router.state.navigation.location ?? router.state.location).pathname,
    navigate: (path, options) => router.navigate(path, options),
    onMove(moved) {
      let { location } = router.state;
      // The router also calls this while it loads, when it may not know yet of an address that was just written.
      return router.subscribe((state) => {
        if (state.location === location) return;
        location = state.location;
        moved();
      });
    },
  };
}
