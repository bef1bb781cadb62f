import { useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../http/http-client-context';
import { followingHistoryStore, type HistoryInput } from './history-store';

/** Creates one store for each mounted component. It reads nothing until `load` is called. */
export function useHistory(input: HistoryInput) {
  const http = useHttpClient();
  const [{ store, follow }] = useState(() => followingHistoryStore(http, input));
  useLayoutEffect(() => follow(input));
  return { store, ...useStore(store) };
}
