/*
 * Reads the blocked people and unblocks them by id. A finished unblock edits the cached list in
 * place of reading it again. Running unblocks are found in the mutation cache by their key, so
 * they are also seen by components that did not start them.
 */
import { queryOptions, useMutation, useMutationState, useQuery, useQueryClient } from '@tanstack/react-query';
import {
  type BlockedPerson,
  readBlockedPeople,
  unblockPerson,
} from '@velmora/core/conversation/blocks/person-block-requests';
import { BLOCKED_PEOPLE_LABEL } from '@velmora/core/conversation/blocks/person-block-words';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useSaveAfterLeave } from '../../form/use-save-after-leave';
import { changeCached } from '../../http/change-cached';
import { useHttpClient } from '../../http/http-client-context';

export const BLOCKED_PEOPLE_KEY = ['settings', 'blocked-people'] as const;
/**
 * Shared by the mutation and the filter for pending ones; if the two differed, `unblocking` would
 * stay empty.
 */
const UNBLOCK_KEY = [...BLOCKED_PEOPLE_KEY, 'unblock'];

export const blockedPeopleQuery = (http: HttpClient) =>
  queryOptions({ queryKey: BLOCKED_PEOPLE_KEY, queryFn: () => readBlockedPeople(http) });

export function useBlockedPeople() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const saveAfterLeave = useSaveAfterLeave(BLOCKED_PEOPLE_LABEL);

  return {
    people: useQuery(blockedPeopleQuery(http)),
    /** The ids of those who are just being unblocked. */
    unblocking: useMutationState({
      filters: { mutationKey: UNBLOCK_KEY, status: 'pending' },
      // The variables of this mutation are the user id that was given to `mutate`.
      select: ({ state }) => state.variables,
    }),
    unblock: useMutation({
      mutationKey: UNBLOCK_KEY,
      mutationFn: (userId: string) => saveAfterLeave(unblockPerson(http, userId)),
      // Drops just this person from the list that the callback receives, so overlapping unblocks
      // do not bring each other's people back.
      onSuccess: (_, userId) =>
        changeCached<BlockedPerson[]>(cache, BLOCKED_PEOPLE_KEY, (people) =>
          people.filter(({ user_id }) => user_id !== userId),
        ),
    }),
  };
}
