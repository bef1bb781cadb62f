import { useQuery } from '@tanstack/react-query';
import { readMyJoinRequests, type MyJoinRequests } from '@velmora/core/settings/new-project-requests';
import { useHttpClient } from '../http/http-client-context';

export const MY_JOIN_REQUESTS_KEY = ['settings', 'my-join-requests'];

const NO_REQUESTS: MyJoinRequests = { requests: [], emailDomain: '' };

/**
 * The person's requests that are waiting for an owner. If the read fails, none are shown, because the screen offers
 * other ways to continue.
 */
export function useMyJoinRequests() {
  const http = useHttpClient();
  return useQuery({
    queryKey: MY_JOIN_REQUESTS_KEY,
    queryFn: () => readMyJoinRequests(http).catch(() => NO_REQUESTS),
  });
}
