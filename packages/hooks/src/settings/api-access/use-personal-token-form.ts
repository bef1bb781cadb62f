/*
 * Creates the token form store once per mount and returns its live state and actions.
 */
import { makePersonalToken } from '@velmora/core/settings/api-access/api-access-requests';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { createPersonalTokenFormStore, type PersonalTokenFormParts } from './personal-token-form-store';

export function usePersonalTokenForm(callbacks: Pick<PersonalTokenFormParts, 'onMade' | 'onClose'>) {
  const http = useHttpClient();
  // The callbacks of the first render are kept, so they must still work after later renders.
  const [store] = useState(() =>
    createPersonalTokenFormStore({ ...callbacks, make: (given) => makePersonalToken(http, given) }),
  );
  return useStore(store);
}
