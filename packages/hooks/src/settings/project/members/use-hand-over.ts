import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { createHandOverStore } from './hand-over-store';
import { memberRequestsOver } from './member-requests-over';

/** The hand-overs of one screen. */
export function useHandOver(projectId: string) {
  const http = useHttpClient();
  const [store] = useState(() => createHandOverStore({ requests: memberRequestsOver(http), projectId }));
  return { store, ...useStore(store) };
}
