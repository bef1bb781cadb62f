import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../../http/http-client-context';
import { useOnPage } from '../../../shared/use-on-page';
import { memberRequestsOver } from '../members/member-requests-over';
import { deleteProjectSurely } from './delete-project-surely';
import { createLeaveStore, type LeaveParts } from './leave-store';
import { createProjectDeleteStore } from './project-delete-store';

/*
 * Both return true only while the danger zone is on the page. The caller then goes to the project list, which a late
 * response must not do once the person is on another tab.
 */

export function useLeave(projectId: string, handOver: LeaveParts['handOver']) {
  const http = useHttpClient();
  const isOnPage = useOnPage();
  const [store] = useState(() =>
    createLeaveStore({ requests: memberRequestsOver(http), projectId, handOver }),
  );
  const state = useStore(store);
  return { ...state, leave: async (userId: string | null) => (await state.leave(userId)) && isOnPage() };
}

export function useProjectDelete(projectId: string) {
  const http = useHttpClient();
  const isOnPage = useOnPage();
  const [store] = useState(() =>
    createProjectDeleteStore({ remove: () => deleteProjectSurely(http, projectId) }),
  );
  const state = useStore(store);
  return { ...state, confirm: async (name: string) => (await state.confirm(name)) && isOnPage() };
}
