import { deleteNameMatches } from '@velmora/core/settings/project/profile/profile-form';
import { deleteProject } from '@velmora/core/settings/project/profile/profile-requests';
import { DELETE_PROJECT_FAILED } from '@velmora/core/settings/project/profile/profile-words';
import { useState } from 'react';
import { useStore } from 'zustand';
import { type LateRefusalParts, useLateRefusal } from '../../../form/use-late-refusal';
import { useHttpClient } from '../../../http/http-client-context';
import { useIsMounted } from '../../../shared/use-is-mounted';
import { memberRequestsOver } from '../members/member-requests-over';
import { createDeletionQuestion } from '../../deletion-question';
import { createLeaveStore, type LeaveParts } from './leave-store';

/*
 * `leave` and `confirm` return true only if the danger zone is still mounted. The caller then goes to the list of
 * projects, which must not happen if the person has opened another tab.
 */

/** What is needed for reporting a refusal after the danger zone was unmounted. */
type LateWords = Pick<LateRefusalParts<unknown>, 'nameOf' | 'tell'>;

const SENDING = {
  isSending: ({ busy }: { busy: boolean }) => busy,
  refusalOf: ({ error }: { error: string }) => error,
};

export function useLeave(projectId: string, handOver: LeaveParts['handOver'], late: LateWords) {
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const [store] = useState(() =>
    createLeaveStore({ requests: memberRequestsOver(http), projectId, handOver }),
  );
  useLateRefusal({ form: store, ...SENDING, ...late });
  const state = useStore(store);
  return { ...state, leave: async (userId: string | null) => (await state.leave(userId)) && isMounted() };
}

export function useProjectDelete(projectId: string, late: LateWords) {
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const [store] = useState(() =>
    createDeletionQuestion({
      matches: deleteNameMatches,
      remove: () => deleteProject(http, projectId),
      failed: DELETE_PROJECT_FAILED,
    }),
  );
  useLateRefusal({ form: store, ...SENDING, ...late });
  const state = useStore(store);
  return { ...state, confirm: async (name: string) => (await state.confirm(name)) && isMounted() };
}
