import { mutationOptions, type QueryClient, useMutation, useQueryClient } from '@tanstack/react-query';
import {
  ENVIRONMENT_LIST_ADDRESS,
  type EnvironmentForm,
  saveEnvironment,
} from '@velmora/core/ai-agent/environments/environment-edit';
import type { SetupTexts } from '@velmora/core/ai-agent/environments/environment-setup';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useHttpClient } from '../../http/http-client-context';
import { reloadListTable } from '../../list-table/reload-list-table';

interface EnvironmentSave {
  address: string;
  form: EnvironmentForm;
  setup?: Partial<SetupTexts>;
}

/** Saves an Environment. Resolves only when the list of Environments contains the change. */
export function useEnvironmentSave() {
  return useMutation(saveEnvironmentMutation(useHttpClient(), useQueryClient()));
}

const saveEnvironmentMutation = (http: HttpClient, cache: QueryClient) =>
  mutationOptions({
    mutationFn: ({ address, form, setup }: EnvironmentSave) => saveEnvironment(http, address, form, setup),
    onSuccess(answer) {
      // Also read after a failure, because the site may have saved the change although its response was lost. The next
      // form uses the values of the list.
      const reading = reloadListTable(cache, ENVIRONMENT_LIST_ADDRESS);
      return answer.ok ? reading : undefined;
    },
  });
