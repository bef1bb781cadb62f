/*
 * Reads the kinds of credentials through a cached query and reduces the result to a list and one
 * word for its progress.
 */
import { useQuery } from '@tanstack/react-query';
import type { CredentialKind } from '@velmora/core/credentials/credential-kinds';
import { credentialEndpoints } from '@velmora/core/credentials/credential-requests';
import { call } from '@velmora/core/http/endpoint';
import { useHttpClient } from '../http/http-client-context';

const NO_KINDS: CredentialKind[] = [];

/** The kinds of credentials that are typed in, with their inputs. */
export function useCredentialKinds() {
  const http = useHttpClient();
  const { data, isError } = useQuery({
    queryKey: ['credentials', 'kinds'],
    queryFn: async () => (await call(http, credentialEndpoints.kinds)).data,
  });
  // Data is checked first, so after a failed refetch the kinds that were read earlier still count
  // as ready.
  const status = data ? 'ready' : isError ? 'failed' : 'loading';
  return { kinds: data ?? NO_KINDS, status } as const;
}
