import { QueryClient } from '@tanstack/react-query';

/**
 * The cache of all reads on the page. Data is read again each time a component is mounted. Failures are reported at
 * once: nothing is repeated, and no read waits for a connection.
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
