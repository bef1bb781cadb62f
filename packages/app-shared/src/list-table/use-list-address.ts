import type { ListQueryKeeper } from '@velmora/core/list-table/list-query';
import { parseListQuery, searchWithListQuery } from '@velmora/core/list-table/list-query-address';
import type { ListAddress } from '@velmora/core/list-table/list-requests';
import { useMemo } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** Keeps a list's query in the page's address, so that it outlives a reload. It adds no step to the history. */
export function useListAddress(address: ListAddress): ListQueryKeeper {
  const location = useLocation();
  const navigate = useNavigate();
  const { pathname, search, hash } = location;

  return {
    query: useMemo(() => parseListQuery(address, search), [address, search]),
    write(query) {
      const next = searchWithListQuery(address, search, query);
      if (next !== search) void navigate(pathname + next + hash, { replace: true, state: location.state });
    },
  };
}
