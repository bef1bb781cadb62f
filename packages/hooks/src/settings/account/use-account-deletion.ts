import { useQuery, useQueryClient } from '@tanstack/react-query';
import { deleteOwnAccount, readAccountDeletion } from '@velmora/core/settings/account/account-deletion';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { createAccountDeletionStore } from './account-deletion-store';

export const ACCOUNT_DELETION_KEY = ['settings', 'account-deletion'] as const;

export function useAccountDeletion() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const info = useQuery({
    queryKey: ACCOUNT_DELETION_KEY,
    queryFn: () => readAccountDeletion(http),
    staleTime: 0,
  });

  const [store] = useState(() =>
    createAccountDeletionStore({
      remove: (email) =>
        deleteOwnAccount(http, email).catch((error: unknown) => {
          // The refusal may mean that the person has joined a project since the data was read.
          void cache.invalidateQueries({ queryKey: ACCOUNT_DELETION_KEY });
          throw error;
        }),
    }),
  );

  return { info, question: useStore(store) };
}
