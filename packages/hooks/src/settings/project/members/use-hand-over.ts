/*
 * Connects the transfer store to a screen: it creates the store, passes its state on and closes
 * the transfer when the screen goes away.
 */
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { useAppLeaving } from '../../../shared/app-leaving-context';
import { useLatest } from '../../../shared/use-latest';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { createHandOverStore, type HandOverParts } from './hand-over-store';
import { memberRequestsOver } from './member-requests-over';

/** The transfers on one screen. If the screen was left meanwhile, a success is ignored. */
export function useHandOver(projectId: string, onRefusedLate: HandOverParts['onRefusedLate']) {
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const latest = useLatest({ onRefusedLate });
  // The store is created once, on the first render. The callback is therefore read through
  // `latest`; otherwise a late refusal would call the one from the first render.
  const [store] = useState(() =>
    createHandOverStore({
      requests: memberRequestsOver(http),
      projectId,
      onRefusedLate: (error, memberId) => latest.read().onRefusedLate(error, memberId),
    }),
  );
  const state = useStore(store);
  const isLeaving = useAppLeaving();
  // The cleanup closes the transfer on unmount, but not while the app itself is being left.
  useEffect(() => (isLeaving ? undefined : () => store.getState().close()), [store, isLeaving]);
  return {
    store,
    ...state,
    async handOver(receiverId: string) {
      const answer = await state.handOver(receiverId);
      return isMounted() ? answer : null;
    },
    async confirmDeletion() {
      const answer = await state.confirmDeletion();
      return isMounted() ? answer : null;
    },
  };
}
