import { mutationOptions, type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import {
  ENVIRONMENT_LIST_ADDRESS,
  type EnvironmentChanges,
  saveEnvironment,
} from '@velmora/core/ai-agent/environments/environment-edit';
import type { SetupTexts } from '@velmora/core/ai-agent/environments/environment-setup';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '../../http/http-client-context';
import { reloadListTable } from '../../list-table/reload-list-table';

interface EnvironmentSave {
  address: string;
  edit: EnvironmentChanges;
  setup?: Partial<SetupTexts>;
}

/** A save that went through settles only once the Environments' list shows it. */
export function useEnvironmentSave() {
  return useMutation(saveEnvironmentMutation(useHttpClient(), useQueryClient()));
}

const saveEnvironmentMutation = (http: HttpClient, cache: QueryClient) =>
  mutationOptions({
    mutationFn: ({ address, edit, setup }: EnvironmentSave) => saveEnvironment(http, address, edit, setup),
    onSuccess(answer) {
      // After a failure too: the response may have been lost, and the next form opens on what the list shows.
      const reading = reloadListTable(cache, ENVIRONMENT_LIST_ADDRESS);
      return answer.ok ? reading : undefined;
    },
  });
