import { useContext, useMemo } from 'react';
import { UNSAFE_DataRouterContext as DataRouterContext, useLocation, useNavigate } from 'react-router';

import type { ListQueryKeeper } from '@velmora/core/list-table/list-query';
import { parseListQuery, searchWithListQuery } from '@velmora/core/list-table/list-query-address';
import type { ListAddress } from '@velmora/core/list-table/list-requests';

/** Stores a list's query in the page's address, so that it is kept by a reload and in a link. */
export function useListAddress(address: ListAddress): ListQueryKeeper {
  const drawn = useLocation();
  const navigate = useNavigate();
  const router = useContext(DataRouterContext)?.router;
  const query = useMemo(() => parseListQuery(address, drawn.search), [address, drawn.search]);

  return {
    query,
    write(next) {
      // The router moves before the screens are rendered. Another list may have changed the address since, or the
      // person has left the page.
      const { pathname, search, hash } = router
        ? (router.state.navigation.location ?? router.state.location)
        : drawn;
      const written = searchWithListQuery(address, search, next);
      if (pathname !== drawn.pathname || written === search) return;

      void navigate({ pathname, search: written, hash }, { replace: true });
    },
  };
}
