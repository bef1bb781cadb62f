import { mutationOptions, type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { listIsOutOfDateAfter } from '@velmora/core/settings/variables/variable-failures';
import {
  createVariable,
  type NewVariablePayload,
  updateVariable,
  VARIABLE_LIST_ADDRESS,
  type VariableChangePayload,
} from '@velmora/core/settings/variables/variable-requests';
import { useHttpClient } from '../../http/http-client-context';
import { reloadListTable } from '../../list-table/reload-list-table';
import { VARIABLE_PLACES_KEY } from './use-variable-places';

/** A save without an address creates a variable. */
export type VariableSave =
  | { address: null; payload: NewVariablePayload }
  | { address: string; payload: VariableChangePayload };

/** Resolves only when the Variable List contains the change. */
export const saveVariableMutation = (http: HttpClient, cache: QueryClient) =>
  mutationOptions({
    mutationFn: ({ address, payload }: VariableSave) =>
      address === null ? createVariable(http, payload) : updateVariable(http, address, payload),
    onSuccess: () => reloadListTable(cache, VARIABLE_LIST_ADDRESS),
    onError(refusal) {
      if (!listIsOutOfDateAfter(refusal)) return;
      void reloadListTable(cache, VARIABLE_LIST_ADDRESS);
      void cache.invalidateQueries({ queryKey: VARIABLE_PLACES_KEY });
    },
  });

export const useVariableSave = () => useMutation(saveVariableMutation(useHttpClient(), useQueryClient()));
