import { MutationCache, QueryClient } from '@tanstack/react-query';
import { rereadAfter } from '../http/reread-if-unsure';

/**
 * The cache of all reads on the page. Data is read again each time a component is mounted. Failures are reported at
 * once: nothing is repeated, and no read waits for a connection. The shell reads again what has failed once the
 * connection is back.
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
      // With 0, the library would look every few milliseconds whether a write has ended whose component was unmounted.
      mutations: { retry: false, gcTime: 1000, networkMode: 'always' },
    },
  });
  const invalidate = client.invalidateQueries.bind(client);
  // A running read may have begun before the change. The library only repeats it if an earlier response is cached, so
  // the first read of a list could lack a row that was added meanwhile.
  client.invalidateQueries = (filters, options) => {
    const reads = client.getQueryCache().findAll({ ...filters, type: 'active', fetchStatus: 'fetching' });
    for (const read of filters?.refetchType === 'none' ? [] : reads) {
      if (read.state.data === undefined) void read.cancel({ silent: true });
    }
    return invalidate(filters, options);
  };
  return client;
}
