import { queryOptions, skipToken, useQuery } from '@tanstack/react-query';
import { readEnvironmentSetup } from '@velmora/core/ai-agent/environments/environment-setup';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '../../http/http-client-context';

/** Reads the Setup Script, the variables and the last Setup Run of a Cloud Environment. With null, reads nothing. */
export function useEnvironmentSetup(address: string | null) {
  return useQuery(environmentSetupQuery(useHttpClient(), address));
}

const environmentSetupKey = (address: string | null) => ['settings', 'environment-setup', address] as const;

const environmentSetupQuery = (http: HttpClient, address: string | null) =>
  queryOptions({
    queryKey: environmentSetupKey(address),
    queryFn: address === null ? skipToken : () => readEnvironmentSetup(http, address),
  });
