import { mutationOptions, type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import { trimLikeTheServer } from '@velmora/core/custom-table/trim-like-the-server';
import type { HttpClient } from '@velmora/core/http/http-client';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { ONCE_MORE, untilAnswered } from '@velmora/core/http/until-answered';
import { EMPTY_LIST_QUERY } from '@velmora/core/list-table/list-query';
import { readList } from '@velmora/core/list-table/list-requests';
import { variableDialogOf } from '@velmora/core/settings/variables/variable-draft';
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

/** Without an address the Variable is new. */
export type VariableSave =
  | { address: null; payload: NewVariablePayload }
  | { address: string; payload: VariableChangePayload };

/** A save that went through settles only once the Variable List shows it. */
export const saveVariableMutation = (http: HttpClient, cache: QueryClient) =>
  mutationOptions({
    mutationFn: ({ address, payload }: VariableSave) =>
      address === null
        ? untilAnswered(() => createVariable(http, payload), ONCE_MORE)
        : updateSurely(http, address, payload),
    onSuccess: () => reloadListTable(cache, VARIABLE_LIST_ADDRESS),
    onError(refusal) {
      if (!listIsOutOfDateAfter(refusal) && !mayHaveBeenDone(refusal)) return;
      void reloadListTable(cache, VARIABLE_LIST_ADDRESS);
      void cache.invalidateQueries({ queryKey: VARIABLE_PLACES_KEY });
    },
  });

export const useVariableSave = () => useMutation(saveVariableMutation(useHttpClient(), useQueryClient()));

/**
 * A change whose response was lost has raised the Variable's version. If it counted as failed, the next press would be
 * refused for a change that the person made themselves.
 */
async function updateSurely(
  http: HttpClient,
  address: string,
  payload: VariableChangePayload,
): Promise<void> {
  try {
    await updateVariable(http, address, payload);
  } catch (error) {
    if (!(await isDoneAfterAll(error, () => listHolds(http, address, payload)))) throw error;
  }
}

async function listHolds(http: HttpClient, address: string, sent: VariableChangePayload): Promise<boolean> {
  const list = await readList(http, VARIABLE_LIST_ADDRESS, { ...EMPTY_LIST_QUERY, search: sent.name });
  if (list.outcome === 'refusal') return false;
  const held = list.data
    .flatMap((row) => row._calls)
    .map(variableDialogOf)
    .find((edit) => edit?.address === address);
  return held?.name === sent.name && trimLikeTheServer(held.value) === trimLikeTheServer(sent.value);
}
