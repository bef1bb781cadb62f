import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { readBlockedPeople, unblockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';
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
      async mutationFn(userId: string) {
        try {
          await unblockPerson(http, userId);
        } catch (error) {
          const isLifted = async () =>
            !(await readBlockedPeople(http)).some(({ user_id }) => user_id === userId);
          if (!(await isDoneAfterAll(error, isLifted))) throw error;
        }
      },
      onSuccess: (_, userId) =>
        cache.setQueryData(query.queryKey, (people) => people?.filter(({ user_id }) => user_id !== userId)),
    }),
  };
}
