import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { useOnPage } from '../../../shared/use-on-page';
import { createHandOverStore } from './hand-over-store';
import { memberRequestsOver } from './member-requests-over';

/** The hand-overs of one screen, whose outcome is told only while that is on the page. */
export function useHandOver(projectId: string) {
  const http = useHttpClient();
  const isOnPage = useOnPage();
  const [store] = useState(() => createHandOverStore({ requests: memberRequestsOver(http), projectId }));
  const state = useStore(store);
  return {
    store,
    ...state,
    async handOver(receiverId: string) {
      const answer = await state.handOver(receiverId);
      return isOnPage() ? answer : null;
    },
    async confirmDeletion() {
      const answer = await state.confirmDeletion();
      return isOnPage() ? answer : null;
    },
  };
}
