import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';

import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';

import { useHttpClient } from '../../http/http-client-context';
import { useAskToConfirm, useOptionalCurrentTimeZone } from '../../platform/platform-context';
import { createOwnScheduledWorkStore, type OwnScheduledWorkStore } from './own-scheduled-work-store';
import { createScheduledWorkFormStore, type ScheduledWorkFormStore } from './scheduled-work-form-store';

/** The list store of one screen. It follows the connectivity while the screen is mounted. */
export function useOwnScheduledWorkStore(connectivity: Connectivity | null): OwnScheduledWorkStore {
  const http = useHttpClient();
  const askToConfirm = useAskToConfirm();
  const store = useMemo(
    () => createOwnScheduledWorkStore({ http, connectivity, askToConfirm }),
    [http, connectivity, askToConfirm],
  );

  useEffect(() => store.getState().follow(), [store]);
  return store;
}

export function useScheduledWorkFormStore(list: OwnScheduledWorkStore): ScheduledWorkFormStore {
  const http = useHttpClient();
  const currentTimeZone = useOptionalCurrentTimeZone();
  return useMemo(
    () => createScheduledWorkFormStore({ http, currentTimeZone, list }),
    [http, currentTimeZone, list],
  );
}

export function useOwnScheduledWorkView(store: OwnScheduledWorkStore) {
  return {
    rows: useStore(store, (state) => state.rows),
    loaded: useStore(store, (state) => state.loaded),
    loadFailed: useStore(store, (state) => state.loadFailed),
    needsConnection: useStore(store, (state) => state.needsConnection),
    switchFailure: useStore(store, (state) => state.switchFailure),
    deleteFailure: useStore(store, (state) => state.deleteFailure),
    failedWorkflowId: useStore(store, (state) => state.failedWorkflowId),
    blockedBy: useStore(store, (state) => readOnlyReasonOf(state.online)),
  };
}

export function useScheduledWorkFormView(store: ScheduledWorkFormStore) {
  return {
    formRow: useStore(store, (state) => state.row),
    form: useStore(store, (state) => state.form),
    saving: useStore(store, (state) => state.saving),
    refusal: useStore(store, (state) => state.refusal),
    saved: useStore(store, (state) => state.saved),
    formIsNew: useStore(store, (state) => state.isNew),
    opening: useStore(store, (state) => state.opening),
    formChanged: useStore(store, (state) => state.hasChanges()),
    conversationId: useStore(store, (state) => state.conversationId),
    conversations: useStore(store, (state) => state.conversations),
  };
}
