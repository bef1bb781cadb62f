import { MutationCache, QueryClient } from '@tanstack/react-query';
import { rereadAfter } from '../http/reread-if-unsure';

/**
 * The cache of all reads on the page. Data is read again each time a component is mounted. Failures are reported at
 * once: nothing is repeated, and no read waits for a connection.
 */
export function createWorkspaceQueryClient(): QueryClient {
  const client: QueryClient = new QueryClient({
    mutationCache: new MutationCache({ onError: (error) => rereadAfter(client, error) }),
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
  return client;
}
