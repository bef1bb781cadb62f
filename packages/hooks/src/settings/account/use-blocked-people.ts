import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { readBlockedPeople, unblockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '../../http/http-client-context';

export const BLOCKED_PEOPLE_KEY = ['settings', 'blocked-people'] as const;

export const blockedPeopleQuery = (http: HttpClient) =>
  queryOptions({ queryKey: BLOCKED_PEOPLE_KEY, queryFn: () => readBlockedPeople(http) });

export function useBlockedPeople() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const query = blockedPeopleQuery(http);

  return {
    people: useQuery(query),
    unblock: useMutation({
      mutationFn: (userId: string) => unblockPerson(http, userId),
      onSuccess: (_, userId) =>
        cache.setQueryData(query.queryKey, (people) => people?.filter(({ user_id }) => user_id !== userId)),
    }),
  };
}
