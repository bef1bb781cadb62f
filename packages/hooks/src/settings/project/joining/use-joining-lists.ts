/*
 * Gives the lists of invitations and join requests what they show and what they can do. Each hook
 * joins the writes of a project with its own row store: `rows` holds the state and the question of
 * a row, and `acts` runs the writes on the same store.
 */
import type { ProjectInvitation } from '@velmora/core/settings/project/joining/invitation-requests';
import type { JoinRequest } from '@velmora/core/settings/project/joining/join-request-requests';
import { useRowActs } from '../../../shared/use-row-acts';
import { useInvitationWrites } from './invitation-writes';
import { useJoinRequestWrites } from './join-request-writes';
import { invitationActs, joinRequestActs } from './joining-acts';

export function useInvitationList(projectId: string) {
  const { cancel } = useInvitationWrites(projectId);
  const { store, busyIds, error, asking, ask, dismiss } = useRowActs<ProjectInvitation>(({ id }) => id);
  return {
    rows: { busyIds, error, asking, askCancel: ask, dismissCancel: dismiss },
    acts: invitationActs({ acts: store, cancel }),
  };
}

export function useJoinRequestList(projectId: string) {
  const writes = useJoinRequestWrites(projectId);
  // The row key must be the request id, because `approve` looks up that id in `busyIds`.
  const { store, busyIds, error, asking, ask, dismiss } = useRowActs<JoinRequest>(({ id }) => id);
  return {
    rows: { busyIds, error, asking, askReject: ask, cancelReject: dismiss },
    acts: joinRequestActs({ acts: store, ...writes }),
  };
}
