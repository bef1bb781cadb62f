import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { answerAfterAll } from '@velmora/core/http/answer-after-all';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  type BranchChoice,
  readCodingSettings,
  saveBranchChoice,
} from '@velmora/core/settings/coding-settings';
import { useHttpClient } from '../http/http-client-context';

export const CODING_SETTINGS_KEY = ['settings', 'coding'] as const;

export const codingSettingsQuery = (http: HttpClient) =>
  queryOptions({ queryKey: CODING_SETTINGS_KEY, queryFn: () => readCodingSettings(http) });

export const useCodingSettings = () => useQuery(codingSettingsQuery(useHttpClient()));

export function useBranchChoice(kept: BranchChoice) {
  const http = useHttpClient();
  const cache = useQueryClient();
  const save = useMutation({
    mutationFn: (choice: BranchChoice) =>
      answerAfterAll(
        saveBranchChoice(http, choice),
        () => readCodingSettings(http),
        ({ branchChoice }) => branchChoice === choice,
      ),
    async onSuccess(settings) {
      // A read that is still out would put the older choice back.
      await cache.cancelQueries({ queryKey: CODING_SETTINGS_KEY });
      cache.setQueryData(CODING_SETTINGS_KEY, settings);
    },
  });

  return {
    shown: save.isPending ? save.variables : kept,
    isSaving: save.isPending,
    failed: save.isError,
    pick: (choice: BranchChoice) => (choice === kept ? save.reset() : save.mutate(choice)),
  };
}
