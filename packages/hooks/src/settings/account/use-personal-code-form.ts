import { queryOptions, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { readOf } from '@velmora/core/async/read';
import { errorMessage } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  PERSONAL_CODE_LOAD_FAILED,
  readPersonalCode,
  savePersonalCode,
} from '@velmora/core/settings/account/personal-code';
import { SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { useState } from 'react';
import { useSaveAfterLeave } from '../../form/use-save-after-leave';
import { replaceCached } from '../../http/change-cached';
import { useHttpClient } from '../../http/http-client-context';
import { useUnsavedForm } from '../../shared/use-unsaved-work';

export const PERSONAL_CODE_KEY = ['settings', 'personal-code'] as const;

export const personalCodeQuery = (http: HttpClient) =>
  queryOptions({ queryKey: PERSONAL_CODE_KEY, queryFn: () => readPersonalCode(http) });

export function usePersonalCodeForm() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const code = useQuery(personalCodeQuery(http));
  // Null if the input shows the saved code.
  const [typed, setTyped] = useState<string | null>(null);
  const text = typed ?? code.data ?? '';
  const isChanged = text !== (code.data ?? '');
  const saveAfterLeave = useSaveAfterLeave();

  const save = useMutation({
    // An unchanged code is read in place of a save, because another window may have saved a new one.
    mutationFn: (sent: string) =>
      isChanged || sent === ''
        ? saveAfterLeave(savePersonalCode(http, sent.trim()), sent)
        : readPersonalCode(http),
    async onSuccess(saved, sent) {
      await replaceCached(cache, PERSONAL_CODE_KEY, saved);
      // Text that was typed during the save stays in the input.
      if (saved !== null) setTyped((now) => (now === sent ? null : now));
    },
  });

  const isOnItsWay = save.isPending && save.variables === text;
  useUnsavedForm({ hasUnsaved: isChanged && !isOnItsWay });

  return {
    text,
    type: setTyped,
    loading: code.isPending,
    saving: save.isPending,
    saved: save.isSuccess,
    failure: save.isError ? errorMessage(save.error, SAVE_FAILED) : '',
    /**
     * Whether the code could be read. Undefined after the first save, because from then on the result of the save is
     * shown.
     */
    read: save.isIdle ? readOf(code, PERSONAL_CODE_LOAD_FAILED) : undefined,
    submit() {
      if (!save.isPending) save.mutate(text);
    },
  };
}
