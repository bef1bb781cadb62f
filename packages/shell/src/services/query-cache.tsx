import { type QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { createWorkspaceQueryClient } from '@velmora/hooks/platform/workspace-query-client';
import type { ComponentType } from 'react';

/** A page has one HTTP client, so all its apps share one cache. */
const CACHES = new WeakMap<HttpClient, QueryClient>();

/**
 * Gives a screen access to the page's cache of requests. The shell's own frame does not need it, so its code is
 * loaded with the first app.
 */
export function withQueryCache<Props extends object>(Screen: ComponentType<Props>): ComponentType<Props> {
  return function WithQueryCache(props) {
    return (
      <QueryClientProvider client={cacheOf(useHttpClient())}>
        <Screen {...props} />
      </QueryClientProvider>
    );
  };
}

function cacheOf(http: HttpClient): QueryClient {
  const cache = CACHES.get(http) ?? createWorkspaceQueryClient();
  CACHES.set(http, cache);
  return cache;
}
