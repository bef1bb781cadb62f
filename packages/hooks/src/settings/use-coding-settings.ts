/*
 * Reads the coding settings through one shared query and saves a new branch choice. The answer of
 * a save is put into the cache under the query's key, so readers of that query get it without
 * another request.
 */
import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { failedWords } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  BRANCH_CHOICE_LABEL,
  type BranchChoice,
  readCodingSettings,
  saveBranchChoice,
} from '@velmora/core/settings/coding-settings';
import { replaceCached } from '../http/change-cached';
import { useSaveAfterLeave } from '../form/use-save-after-leave';
import { useHttpClient } from '../http/http-client-context';
import { useErrorUntilRead } from '../http/reread-if-unsure';

export const CODING_SETTINGS_KEY = ['settings', 'coding'] as const;

export const codingSettingsQuery = (http: HttpClient) =>
  queryOptions({ queryKey: CODING_SETTINGS_KEY, queryFn: () => readCodingSettings(http) });

export const useCodingSettings = () => useQuery(codingSettingsQuery(useHttpClient()));

export function useBranchChoice(saved: BranchChoice) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const saveAfterLeave = useSaveAfterLeave(BRANCH_CHOICE_LABEL);
  const save = useMutation({
    mutationFn: (choice: BranchChoice) => saveAfterLeave(saveBranchChoice(http, choice)),
    // TanStack Query runs this before isPending turns false, so a saved value taken from the query
    // is already new when shown stops using the pending choice.
    onSuccess: (settings) => replaceCached(cache, CODING_SETTINGS_KEY, settings),
  });
  const error = useErrorUntilRead(save, CODING_SETTINGS_KEY);

  return {
    shown: save.isPending ? save.variables : saved,
    isSaving: save.isPending,
    failure: error && failedWords(error, '沒有儲存成功，請再試一次。'),
    // Picking the saved choice sends nothing and only resets the mutation, for example to go back
    // after another choice failed.
    pick: (choice: BranchChoice) => (choice === saved ? save.reset() : save.mutate(choice)),
  };
}
