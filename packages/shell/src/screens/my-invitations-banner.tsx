/*
 * Shows the invitations that the read returned, one row each, with a button to accept and a button
 * to ignore. Accepting runs at once, while ignoring first opens a single dialog that all rows
 * share. Both go through the acts of useRowActs, which also supplies the busy ids, the error line
 * and the invitation that the dialog asks about. The requests themselves, accept and decline, come
 * from useMyInvitations and are only handed to those acts.
 */
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { MyInvitation } from '@velmora/core/settings/my-invitation-requests';
import {
  ACCEPT_INVITATION_FAILED,
  ACCEPT_INVITATION_LABEL,
  IGNORE_INVITATION_FAILED,
  IGNORE_INVITATION_LABEL,
  IGNORE_INVITATION_TITLE,
  ignoreInvitationQuestion,
  MY_INVITATIONS_TITLE,
  myInvitationLine,
} from '@velmora/core/settings/my-invitation-words';
import { MY_INVITATIONS_KEY, useMyInvitations } from '@velmora/hooks/settings/use-my-invitations';
import { useRowActs } from '@velmora/hooks/shared/row-acts';
import { Button } from '@velmora/ui/button/button';
import { keepFocusIn } from '@velmora/ui/button/keep-focus-in';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';

/** The banner disappears with its last row, so the focus moves to the screen around it. */
const keepFocusAround = keepFocusIn('[tabindex="-1"]');

/** A busy button keeps the focus, so that the question that it has opened can return the focus to it. */
const rowButton = (isBusy: boolean, press: () => void) => ({
  'aria-disabled': isBusy,
  // The attribute aria-disabled only announces the state and the browser still delivers clicks, so
  // the handler itself must drop them. Without this check a second click would start the same act
  // again.
  onClick() {
    if (!isBusy) press();
  },
});

export interface MyInvitationsBannerProps {
  /**
   * Called after an invitation was accepted, not after one was ignored or when accepting failed.
   */
  onAccepted?(): void;
}

/** The invitations to the person's own email address. Takes no space if there are none. */
export function MyInvitationsBanner({ onAccepted }: MyInvitationsBannerProps) {
  const { invitations, accept, decline } = useMyInvitations();
  // The acts get the same key as the list of invitations, and the function that names a row by its
  // project.
  const { acts, busyIds, error, asking } = useRowActs<MyInvitation>(
    MY_INVITATIONS_KEY,
    ({ project }) => project.name,
  );

  const join = async (invitation: MyInvitation) => {
    // The result of run decides whether the caller is told, so a falsy result skips onAccepted.
    // The text passed here is the one for a failed acceptance.
    if (await acts.run(invitation, accept, ACCEPT_INVITATION_FAILED)) onAccepted?.();
  };

  // If the read fails, no invitations are shown.
  if (!invitations.data?.length) return null;
  // The error line and the dialog are inside this section, so they also vanish when the list
  // becomes empty and the component returns null.
  return (
    <section
      data-test="my-invitations"
      className="flex flex-col gap-2 rounded-xl border border-primary/40 bg-primary-wash p-4"
    >
      <h2 className="font-semibold">{MY_INVITATIONS_TITLE}</h2>
      {error && (
        <StatusText tone="error" role="alert">
          {error}
        </StatusText>
      )}
      {invitations.data.map((invitation) => {
        // Looked up for each row, so a running act holds back both buttons of its own row and
        // leaves the other rows usable.
        const isBusy = busyIds.has(invitation.id);
        return (
          <div
            key={invitation.id}
            ref={keepFocusAround}
            data-test="my-invitation-row"
            className="flex flex-wrap items-center justify-end gap-2"
          >
            <p className="min-w-48 grow basis-0 wrap-anywhere">
              {toVisibleText(myInvitationLine(invitation))}
            </p>
            <Button
              size="toolbar"
              variant="primary-outline"
              data-test="accept-my-invitation"
              {...rowButton(isBusy, () => void join(invitation))}
            >
              {ACCEPT_INVITATION_LABEL}
            </Button>
            <Button
              size="toolbar"
              variant="quiet"
              data-test="decline-my-invitation"
              {...rowButton(isBusy, () => acts.ask(invitation))}
            >
              {IGNORE_INVITATION_LABEL}
            </Button>
          </div>
        );
      })}
      <ConfirmDialog
        open={asking !== null}
        title={IGNORE_INVITATION_TITLE}
        message={asking ? ignoreInvitationQuestion(asking) : undefined}
        danger
        testId="confirm-dialog"
        confirmTestId="confirm-ok"
        onConfirm={() => void acts.runAsked(decline, IGNORE_INVITATION_FAILED)}
        onCancel={acts.dismiss}
      />
    </section>
  );
}
