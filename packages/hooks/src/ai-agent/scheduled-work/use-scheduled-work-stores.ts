/*
 * Binds the scheduled-work stores to React. Two hooks create the list store and the form store
 * from what the context supplies, and two more subscribe a component to them and add values worked
 * out at render. The form store is built around the list store, so the list store has to be
 * created first and passed on.
 */
import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';

import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';

import { useHttpClient } from '../../http/http-client-context';
import { useAskToConfirm, useOptionalCurrentTimeZone } from '../../platform/platform-context';
import { useIsMounted } from '../../shared/use-is-mounted';
import { createOwnScheduledWorkStore, type OwnScheduledWorkStore } from './own-scheduled-work-store';
import { createScheduledWorkFormStore, type ScheduledWorkFormStore } from './scheduled-work-form-store';

/** The list store of one screen. It follows the connectivity while the screen is mounted. */
export function useOwnScheduledWorkStore(connectivity: Connectivity | null): OwnScheduledWorkStore {
  const http = useHttpClient();
  const askToConfirm = useAskToConfirm();
  const isShown = useIsMounted();
  const store = useMemo(
    () => createOwnScheduledWorkStore({ http, connectivity, askToConfirm, isShown }),
    [http, connectivity, askToConfirm, isShown],
  );

  // React gets the return value of `follow` as the cleanup, so it runs on unmount and before a
  // replacement store is followed.
  useEffect(() => store.getState().follow(), [store]);
  return store;
}

export function useScheduledWorkFormStore(list: OwnScheduledWorkStore): ScheduledWorkFormStore {
  const http = useHttpClient();
  const currentTimeZone = useOptionalCurrentTimeZone();
  // A new list store also gives a new form store.
  return useMemo(
    () => createScheduledWorkFormStore({ http, currentTimeZone, list }),
    [http, currentTimeZone, list],
  );
}

export function useOwnScheduledWorkView(store: OwnScheduledWorkStore) {
  const list = useStore(store);
  return { ...list, blockedBy: readOnlyReasonOf(list.online) };
}

export function useScheduledWorkFormView(store: ScheduledWorkFormStore) {
  // Subscribes to the whole state, so `hasChanges()` is asked again after each change.
  const { row, isNew, ...form } = useStore(store);
  return { ...form, formRow: row, formIsNew: isNew, formChanged: form.hasChanges() };
}
