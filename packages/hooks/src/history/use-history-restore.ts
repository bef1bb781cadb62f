import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { followingRestoreStore, type RestoreCallbacks } from './history-restore-store';
import type { HistoryInput } from './history-store';
import { useHistory } from './use-history';

export type HistoryRestoreInput = HistoryInput & RestoreCallbacks;

/** Everything behind a 版本紀錄 window. The list is read as the window opens. */
export function useHistoryRestore(input: HistoryRestoreInput) {
  const { store: history, records, picked, status, load } = useHistory(input);
  const [{ store, follow }] = useState(() => followingRestoreStore(history, input));
  useLayoutEffect(() => follow(input));
  // Before the paint, or the window would say for one frame that there is no record.
  useLayoutEffect(() => void load(), [load]);
  return { records, picked, status, load, ...useStore(store) };
}
