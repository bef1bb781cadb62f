import { useQuery, useQueryClient } from '@tanstack/react-query';
import {
  acceptMyInvitation,
  declineMyInvitation,
  readMyInvitations,
  type MyInvitation,
} from '@velmora/core/settings/my-invitation-requests';
import { PROJECT_LIST_ADDRESS } from '@velmora/core/settings/project-list-address';
import { readMembers } from '@velmora/core/settings/project/members/member-requests';
import { useHttpClient } from '../http/http-client-context';
import { reloadListTable } from '../list-table/reload-list-table';
import { isDoneAfterAll } from '@velmora/core/http/is-done-after-all';

const MY_INVITATIONS_KEY = ['settings', 'my-invitations'];

/** The invitations to the person's own email. An answered one leaves the list at once. */
export function useMyInvitations() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const drop = (answered: MyInvitation) =>
    cache.setQueryData<MyInvitation[]>(MY_INVITATIONS_KEY, (held) =>
      held?.filter(({ id }) => id !== answered.id),
    );

  return {
    invitations: useQuery({ queryKey: MY_INVITATIONS_KEY, queryFn: () => readMyInvitations(http) }),
    async accept(invitation: MyInvitation) {
      try {
        await acceptMyInvitation(http, invitation.id);
      } catch (error) {
        // Only members can read the member list, so a read that works proves that the person has joined.
        const isMember = async () => !!(await readMembers(http, invitation.project.id));
        if (!(await isDoneAfterAll(error, isMember))) throw error;
      }
      drop(invitation);
      void reloadListTable(cache, PROJECT_LIST_ADDRESS);
    },
    async decline(invitation: MyInvitation) {
      try {
        await declineMyInvitation(http, invitation.id);
      } catch (error) {
        const isGone = async () => !(await readMyInvitations(http)).some(({ id }) => id === invitation.id);
        if (!(await isDoneAfterAll(error, isGone))) throw error;
      }
      drop(invitation);
    },
  };
}
