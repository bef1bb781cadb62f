/*
 * Combines a query for the data about the deletion with the question that the person must confirm
 * by typing an email. A refused removal marks that data as outdated and then reaches the question
 * as its error. `useLateRefusal` watches the same store for refusals.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import {
  DELETE_ACCOUNT_FAILED,
  DELETE_ACCOUNT_LABEL,
  deleteEmailMatches,
  ownAccountDeletion,
  readAccountDeletion,
} from '@velmora/core/settings/account/account-deletion';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLateRefusal } from '../../form/use-late-refusal';
import { useHttpClient } from '../../http/http-client-context';
import { createDeletionQuestion } from '../deletion-question';

export const ACCOUNT_DELETION_KEY = ['settings', 'account-deletion'] as const;

export function useAccountDeletion() {
  const http = useHttpClient();
  const cache = useQueryClient();
  // With no stale time, cached data is read again whenever a component with this hook mounts.
  const info = useQuery({
    queryKey: ACCOUNT_DELETION_KEY,
    queryFn: () => readAccountDeletion(http),
    staleTime: 0,
  });

  const [store] = useState(() => {
    // Made once along with the store, so repeated attempts share the same function.
    const remove = ownAccountDeletion(http);
    return createDeletionQuestion({
      matches: deleteEmailMatches,
      failed: DELETE_ACCOUNT_FAILED,
      remove: (email) =>
        remove(email).catch((error: unknown) => {
          // The refusal may mean that the person has joined a project since the data was read.
          void cache.invalidateQueries({ queryKey: ACCOUNT_DELETION_KEY });
          // Without this the promise would resolve, and `confirm` would close the question and
          // return true.
          throw error;
        }),
    });
  });

  useLateRefusal({
    form: store,
    isSending: ({ busy }) => busy,
    // `confirm` empties the error as it starts, so an error found after `busy` ends belongs to
    // that attempt.
    refusalOf: ({ error }) => error,
    nameOf: () => DELETE_ACCOUNT_LABEL,
    tell: (words) => pageUnsavedWork.offerTypedText('', words),
  });

  return { info, question: useStore(store) };
}
