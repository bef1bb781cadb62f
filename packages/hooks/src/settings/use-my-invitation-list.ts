import type { MyInvitation } from '@velmora/core/settings/my-invitation-requests';
import {
  ACCEPT_INVITATION_FAILED,
  IGNORE_INVITATION_FAILED,
} from '@velmora/core/settings/my-invitation-words';
import type { RowActs } from '../shared/row-acts';
import { useRowActs } from '../shared/use-row-acts';
import { useMyInvitations } from './use-my-invitations';

/** The person's invitations and the actions for them. */
export function useMyInvitationList() {
  const { invitations, accept, decline } = useMyInvitations();
  const { store, busyIds, error, asking, ask, dismiss } = useRowActs<MyInvitation>(({ id }) => id);
  return {
    rows: {
      // If the read fails, no invitations are shown.
      invitations: invitations.data ?? [],
      busyIds,
      error,
      asking,
      askIgnore: ask,
      cancelIgnore: dismiss,
    },
    acts: myInvitationActs({ acts: store, accept, decline }),
  };
}

export interface MyInvitationActsParts {
  acts: RowActs<MyInvitation>;
  accept(invitation: MyInvitation): Promise<void>;
  decline(invitation: MyInvitation): Promise<void>;
}

/** Accepting happens at once. Ignoring shows a question first. */
function myInvitationActs({ acts, accept, decline }: MyInvitationActsParts) {
  return {
    /** Returns whether the person is now a member of the project. */
    async accept(invitation: MyInvitation): Promise<boolean> {
      if (acts.store.getState().busyIds.has(invitation.id)) return false;
      return acts.run(invitation, () => accept(invitation), ACCEPT_INVITATION_FAILED);
    },
    ignoreAsked: () => acts.runAsked(decline, IGNORE_INVITATION_FAILED),
  };
}
