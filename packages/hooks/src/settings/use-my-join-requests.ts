import { useQuery } from '@tanstack/react-query';
import { readMyJoinRequests, type MyJoinRequests } from '@velmora/core/settings/new-project-requests';
import { useHttpClient } from '../http/http-client-context';

export const MY_JOIN_REQUESTS_KEY = ['settings', 'my-join-requests'];

const NO_REQUESTS: MyJoinRequests = { requests: [], emailDomain: '' };

/** The person's requests that wait for an owner. A failed read is no request: the screen has other ways on. */
export function useMyJoinRequests() {
  const http = useHttpClient();
  return useQuery({
    queryKey: MY_JOIN_REQUESTS_KEY,
    queryFn: () => readMyJoinRequests(http).catch(() => NO_REQUESTS),
  });
}
