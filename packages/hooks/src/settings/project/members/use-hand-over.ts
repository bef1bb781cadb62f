import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { useLatest } from '../../../shared/use-latest';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { createHandOverStore } from './hand-over-store';
import { memberRequestsOver } from './member-requests-over';

/** The transfers on one screen. If the screen was left meanwhile, a success is ignored. */
export function useHandOver(projectId: string, onRefusedLate?: (error: unknown) => void) {
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const latest = useLatest({ onRefusedLate });
  const [store] = useState(() =>
    createHandOverStore({
      requests: memberRequestsOver(http),
      projectId,
      onRefusedLate: (error) => latest.read().onRefusedLate?.(error),
    }),
  );
  const state = useStore(store);
  useEffect(() => () => store.getState().close(), [store]);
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
