/*
 * Sends a new or edited variable and then brings the cached data back in line with the site. A
 * success reloads the variable list, while a refusal does so only if it shows that the held data
 * is out of date.
 */
import { mutationOptions, type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { trimLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { VariableDraft, VariableEdit } from '@velmora/core/settings/variables/variable-draft';
import { listIsOutOfDateAfter } from '@velmora/core/settings/variables/variable-failures';
import {
  createVariable,
  updateVariable,
  VARIABLE_LIST_ADDRESS,
} from '@velmora/core/settings/variables/variable-requests';
import { useHttpClient } from '../../http/http-client-context';
import { reloadListTable } from '../../list-table/reload-list-table';
import { VARIABLE_PLACES_KEY } from './use-variable-places';

export interface VariableSave {
  draft: VariableDraft;
  /** Null for a new variable. */
  editing: VariableEdit | null;
}

/** Resolves only when the Variable List contains the change. */
export const saveVariableMutation = (http: HttpClient, cache: QueryClient) =>
  mutationOptions({
    // The place is split off because only a new variable sends it; an update leaves it out.
    mutationFn({ draft: { place, ...texts }, editing }: VariableSave) {
      const sent = { ...texts, name: trimLikeTheServer(texts.name) };
      return editing ? updateVariable(http, editing, sent) : createVariable(http, { place, ...sent });
    },
    // The promise is returned because TanStack Query awaits it before mutateAsync resolves.
    onSuccess: () => reloadListTable(cache, VARIABLE_LIST_ADDRESS),
    onError(refusal) {
      if (!listIsOutOfDateAfter(refusal)) return;
      // Neither reread is awaited here, so the caller gets the refusal without waiting for them.
      void reloadListTable(cache, VARIABLE_LIST_ADDRESS);
      void cache.invalidateQueries({ queryKey: VARIABLE_PLACES_KEY });
    },
  });

export const useVariableSave = () => useMutation(saveVariableMutation(useHttpClient(), useQueryClient()));
