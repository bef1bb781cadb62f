import { type Query, type QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { watchBackOnline } from '@velmora/core/platform/watch-back-online';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useConnectivity } from '@velmora/hooks/platform/connectivity-context';
import { createWorkspaceQueryClient } from '@velmora/hooks/platform/workspace-query-client';
import { type ComponentType, useEffect } from 'react';

/** A page has one HTTP client, so all its apps share one cache. */
const CACHES = new WeakMap<HttpClient, QueryClient>();

/**
 * Gives a screen access to the page's cache of requests. The shell's own frame does not need it, so its code is
 * loaded with the first app.
 */
export function withQueryCache<Props extends object>(Screen: ComponentType<Props>): ComponentType<Props> {
  return function WithQueryCache(props) {
    const cache = cacheOf(useHttpClient());
    const connectivity = useConnectivity();
    // What could not be read while the connection was lost is read as soon as it is back.
    useEffect(
      () =>
        watchBackOnline(
          connectivity,
          () => void cache.refetchQueries({ type: 'active', predicate: hasFailed }),
        ),
      [cache, connectivity],
    );
    return (
      <QueryClientProvider client={cache}>
        <Screen {...props} />
      </QueryClientProvider>
    );
  };
}

const hasFailed = ({ state }: Query) => state.error !== null;

function cacheOf(http: HttpClient): QueryClient {
  const cache = CACHES.get(http) ?? createWorkspaceQueryClient();
  CACHES.set(http, cache);
  return cache;
}
