/*
 * Reads the person's invitations and sends the answers to them. Both answers wait for the site
 * first and then filter the invitation out of the cached list by its id, so the list needs no new
 * read after a success.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import {
  acceptMyInvitation,
  declineMyInvitation,
  readMyInvitations,
  type MyInvitation,
} from '@velmora/core/settings/my-invitation-requests';
import { PROJECT_LIST_ADDRESS } from '@velmora/core/settings/project-list-address';
import { changeCached } from '../http/change-cached';
import { useHttpClient } from '../http/http-client-context';
import { rereadIfUnsure } from '../http/reread-if-unsure';
import { reloadListTable } from '../list-table/reload-list-table';

export const MY_INVITATIONS_KEY = ['settings', 'my-invitations'];

/** The invitations to the person's email address. An answered one is removed at once. */
export function useMyInvitations() {
  const http = useHttpClient();
  const cache = useQueryClient();
  const drop = (answered: MyInvitation) =>
    changeCached<MyInvitation[]>(cache, MY_INVITATIONS_KEY, (held) =>
      held.filter(({ id }) => id !== answered.id),
    );

  return {
    invitations: useQuery({ queryKey: MY_INVITATIONS_KEY, queryFn: () => readMyInvitations(http) }),
    async accept(invitation: MyInvitation) {
      // A rejection leaves the function here, so the invitation stays in the list and the caller
      // gets the error.
      await rereadIfUnsure(cache, acceptMyInvitation(http, invitation));
      drop(invitation);
      // Not awaited, so accept resolves without waiting for the project list.
      void reloadListTable(cache, PROJECT_LIST_ADDRESS);
    },
    async decline(invitation: MyInvitation) {
      await rereadIfUnsure(cache, declineMyInvitation(http, invitation.id));
      drop(invitation);
    },
  };
}
