/*
 * The list shows a project's open invitations and lets the person cancel one after a question. The
 * button in a row only records which invitation is meant; confirming the dialog then runs the
 * cancellation for it. The hook for row actions holds that invitation, the ids of busy rows and
 * the error line, so the table and the dialog share one state.
 */
import { rowsOf, type Read } from '@velmora/core/async/read';
import type { ProjectInvitation } from '@velmora/core/settings/project/joining/invitation-requests';
import {
  CANCEL_INVITATION_FAILED,
  CANCEL_INVITATION_LABEL,
  CANCEL_INVITATION_TITLE,
  cancelInvitationQuestion,
  INVITATION_COLUMN_WORDS,
  INVITATIONS_EMPTY,
} from '@velmora/core/settings/project/joining/joining-words';
import {
  invitationsKey,
  useInvitationWrites,
} from '@velmora/hooks/settings/project/joining/invitation-writes';
import { useRowActs } from '@velmora/hooks/shared/row-acts';
import { Button } from '@velmora/ui/button/button';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FailureLine } from '../../failure-line';
import { EmailCell, NameCell, PeopleRow, PeopleTable, TimeCell } from '../members/people-table';

/**
 * The caller passes the whole read and not just its rows, so that this list can also show the line
 * for loading, failure or no rows.
 */
export interface InvitationsListProps {
  projectId: string;
  invitations: Read<readonly ProjectInvitation[]>;
}

/** The invitations without an answer. */
export function InvitationsList({ projectId, invitations }: InvitationsListProps) {
  const { cancel } = useInvitationWrites(projectId);
  // The key ties the actions to this project's invitations, and the function names an invitation
  // by its email, the same value that the question shows.
  const { acts, busyIds, error, asking } = useRowActs<ProjectInvitation>(
    invitationsKey(projectId),
    ({ email }) => email,
  );
  // With no rows the table is left out together with its column headings, and only the line above
  // it speaks.
  const listed = rowsOf(invitations);

  // The dialog is always rendered and opens while an invitation is being asked about. Its message
  // is undefined the rest of the time, since there is no email to name.
  return (
    <div className="space-y-3">
      <FailureLine words={error} />
      <ReadLine read={invitations} none={INVITATIONS_EMPTY} centered className="py-10" />
      {listed.length > 0 && (
        <PeopleTable columns={Object.values(INVITATION_COLUMN_WORDS)} rows={listed}>
          {(invitation) => (
            <PeopleRow
              key={invitation.id}
              id={invitation.id}
              cells={[
                <EmailCell key="email" email={invitation.email} />,
                <NameCell key="name">{invitation.invited_by_name || '—'}</NameCell>,
                <TimeCell key="time" iso={invitation.created_at} />,
              ]}
            >
              <Button
                variant="danger-link"
                disabled={busyIds.has(invitation.id)}
                onClick={() => acts.ask(invitation)}
              >
                {CANCEL_INVITATION_LABEL}
              </Button>
            </PeopleRow>
          )}
        </PeopleTable>
      )}
      <ConfirmDialog
        open={asking !== null}
        danger
        title={CANCEL_INVITATION_TITLE}
        message={asking ? cancelInvitationQuestion(asking.email) : undefined}
        onConfirm={() => void acts.runAsked(cancel, CANCEL_INVITATION_FAILED)}
        onCancel={acts.dismiss}
      />
    </div>
  );
}
