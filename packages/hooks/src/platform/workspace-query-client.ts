import { QueryClient } from '@tanstack/react-query';

/**
 * The page's one cache of reads. A screen reads anew each time it opens, and a failure is told as it
 * is: nothing is tried again, and nothing waits in the cache for a connection.
 */
export function createWorkspaceQueryClient(): QueryClient {
  return new QueryClient({
    defaultOptions: {
      queries: {
        retry: false,
        refetchOnWindowFocus: false,
        refetchOnReconnect: false,
        gcTime: 0,
        networkMode: 'always',
      },
      mutations: { retry: false, gcTime: 0, networkMode: 'always' },
    },
  });
}
