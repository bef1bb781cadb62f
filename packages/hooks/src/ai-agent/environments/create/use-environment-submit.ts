/*
 * Sends the form and passes on the outcome. `submit` checks the input, sets the lock and calls
 * `mutate`. The callbacks given to `useMutation` reload the list and release the lock even if the
 * form has closed, while the one given to `mutate` hands over the Environment or shows the errors.
 * A refused create also arrives in `onSuccess`, as an answer that is not `ok`.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { createEnvironmentCreation } from '@velmora/core/ai-agent/environments/create/create-environment';
import {
  type EnvironmentCreateErrors,
  errorsOfFailedCreate,
  type GitHubPick,
  gitHubStartOf,
  lacksRepository,
  mayCreateEnvironment,
  NO_ERRORS,
  setupOfCreate,
} from '@velmora/core/ai-agent/environments/create/environment-create-form';
import { ENVIRONMENT_CREATE_WORDS } from '@velmora/core/ai-agent/environments/create/environment-create-words';
import {
  type EnvironmentPlace,
  folderPickPlaceOf,
} from '@velmora/core/ai-agent/environments/create/environment-places';
import { ENVIRONMENT_LIST_ADDRESS } from '@velmora/core/ai-agent/environments/environment-edit';
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useRef, useState } from 'react';
import { useHttpClient } from '../../../http/http-client-context';
import { reloadListTable } from '../../../list-table/reload-list-table';
import { useOptionalFolderPicking } from '../../../platform/platform-context';
import type { EnvironmentFields } from './use-environment-fields';
import type { EnvironmentSetupDraft } from './use-environment-setup-draft';

export interface EnvironmentSubmitOptions {
  fields: EnvironmentFields;
  gitHub: GitHubPick;
  setup: EnvironmentSetupDraft;
  online: boolean;
  onCreated(environment: Environment): void;
  showErrors(errors: EnvironmentCreateErrors): void;
}

export function useEnvironmentSubmit(options: EnvironmentSubmitOptions) {
  const { fields, gitHub, setup, online, onCreated, showErrors } = options;
  const http = useHttpClient();
  const cache = useQueryClient();
  const folderPicking = useOptionalFolderPicking();
  // Built once by the lazy initializer, so every render of this form uses the same function.
  const [createEnvironmentAt] = useState(() => createEnvironmentCreation({ http, folderPicking }));
  // Prevents a second submit. `isPending` changes only at the next render, which is too late if Enter is pressed twice.
  const isSending = useRef(false);
  const { mutate, isPending: creating } = useMutation({
    // The place is passed in because `submit` has already ruled out null, which the type of
    // `fields.place` still allows here.
    mutationFn: (place: EnvironmentPlace) =>
      createEnvironmentAt(fields.name.trim(), {
        place,
        folder: fields.folder,
        pickPlace: folderPickPlaceOf(place),
        gitHub: gitHubStartOf(gitHub),
        setup: setupOfCreate(place, setup.value),
      }),
    // `void` discards the promise of the reload. If it were returned, the mutation would stay
    // pending until the list had been read.
    onSuccess: (answer) => void (answer?.ok && reloadListTable(cache, ENVIRONMENT_LIST_ADDRESS)),
    // Runs after success and failure alike, so a failed create can be tried again.
    onSettled: () => void (isSending.current = false),
  });
  const maySubmit = online && mayCreateEnvironment(fields.name) && fields.place !== null && !creating;

  return {
    creating,
    maySubmit,
    blockedBy: readOnlyReasonOf(online),
    submit(): void {
      if (!maySubmit || fields.place === null || isSending.current) return;
      // Without this, the person would get an empty Environment.
      if (lacksRepository(gitHub))
        return showErrors({ ...NO_ERRORS, repository: ENVIRONMENT_CREATE_WORDS.pickRepository });
      // Set only after the checks, because just `onSettled` clears it. A return between this line
      // and `mutate` would block every later submit.
      isSending.current = true;
      showErrors(NO_ERRORS);
      mutate(fields.place, {
        // Not called if the form was closed, because by then another conversation or a new form may be open.
        onSuccess: (answer) =>
          answer?.ok ? onCreated(answer.value) : showErrors(errorsOfFailedCreate(answer)),
      });
    },
  };
}
