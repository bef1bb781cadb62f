import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { followingRestoreStore, type RestoreCallbacks } from './history-restore-store';
import { followingHistoryStore, type HistoryInput } from './history-store';
import { useUnsavedForm } from '../shared/use-unsaved-work';

export type HistoryRestoreInput = HistoryInput & RestoreCallbacks;

/** The state of a 版本紀錄 dialog. The list is read when the dialog opens. */
export function useHistoryRestore(input: HistoryRestoreInput) {
  const { store: history, records, picked, status, load } = useHistory(input);
  const [{ store, follow }] = useState(() => followingRestoreStore(history, input));
  useLayoutEffect(() => follow(input));
  // A layout effect, because otherwise the dialog would say for a moment that there are no records.
  useLayoutEffect(() => void load(), [load]);
  // If the dialog were left during a restore, the person would not be told if it fails.
  useUnsavedForm({ hasUnsaved: () => store.getState().restoring });
  return { records, picked, status, load, ...useStore(store) };
}

/** Creates one store for each mounted component. It reads nothing until `load` is called. */
export function useHistory(input: HistoryInput) {
  const http = useHttpClient();
  const [{ store, follow }] = useState(() => followingHistoryStore(http, input));
  useLayoutEffect(() => follow(input));
  return { store, ...useStore(store) };
}
