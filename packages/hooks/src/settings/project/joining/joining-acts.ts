/*
 * Connects the writes for invitations and join requests with the shared row actions, and gives
 * each its own failure text. Cancelling and rejecting go through `runAsked`, which passes the row
 * that was asked about to the write. Approving runs directly on the given row.
 */
import type { ProjectInvitation } from '@velmora/core/settings/project/joining/invitation-requests';
import type { JoinRequest } from '@velmora/core/settings/project/joining/join-request-requests';
import {
  APPROVE_REQUEST_FAILED,
  CANCEL_INVITATION_FAILED,
  REJECT_REQUEST_FAILED,
} from '@velmora/core/settings/project/joining/joining-words';
import type { RowActs } from '../../../shared/row-acts';
import type { InvitationWrites } from './invitation-writes';
import type { JoinRequestWrites } from './join-request-writes';

export const invitationActs = ({
  acts,
  cancel,
}: { acts: RowActs<ProjectInvitation> } & Pick<InvitationWrites, 'cancel'>) => ({
  cancelAsked: () => acts.runAsked(cancel, CANCEL_INVITATION_FAILED),
});

/** Approving happens at once. Rejecting shows a question first. */
export const joinRequestActs = ({
  acts,
  approve,
  reject,
}: { acts: RowActs<JoinRequest> } & JoinRequestWrites) => ({
  async approve(request: JoinRequest): Promise<boolean> {
    // Approving has no question in between, so a second press could come while the first request
    // is running. The state is read at the press, and a busy row returns false without a request.
    if (acts.store.getState().busyIds.has(request.id)) return false;
    return acts.run(request, () => approve(request), APPROVE_REQUEST_FAILED);
  },
  rejectAsked: () => acts.runAsked(reject, REJECT_REQUEST_FAILED),
});
