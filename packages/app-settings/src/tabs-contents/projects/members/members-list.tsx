/*
 * Shows the members as table rows, together with the questions that their buttons can lead to.
 * `useMemberList` owns the state and the actions: a row starts an action, the changed state makes
 * a dialog appear here, and the answer goes back to the hook. The rows are memoized and reach the
 * actions through a holder instead of through props of their own.
 */
import type { ProjectMember, RoleReference } from '@velmora/core/settings/project/members/member-requests';
import { MEMBER_COLUMN_WORDS, memberRemovalWords } from '@velmora/core/settings/project/members/member-words';
import { useMemberList } from '@velmora/hooks/settings/project/members/use-member-list';
import type { Holder } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { memo } from 'react';
import { FailureLine } from '../../failure-line';
import { ViewDeletionQuestion } from '../../view-deletion-question';
import { HandOverAndLeaveDialog } from './hand-over-and-leave-dialog';
import { EmailCell, NameCell, PeopleRow, PeopleTable } from './people-table';
import { RoleChips } from './role-chips';

export interface MembersListProps {
  projectId: string;
  members: readonly ProjectMember[];
  assignableRoles: readonly RoleReference[];
  /**
   * Only handed on to `useMemberList`. The members tab passes the same callback that it uses when
   * the project is gone.
   */
  onLeft(): void;
}

export function MembersList({ projectId, members, assignableRoles, onLeft }: MembersListProps) {
  // A press on the remove button can end in two ways: `rows.asking` opens a plain question, and
  // `handOver.handingOver` opens the dialog that first gives the member's work away. In the tests,
  // a member who owns one skill and one board gets the second.
  const { rows, acts, handOver, roleChange, reread } = useMemberList(projectId, members, onLeft);
  // The rows take this holder instead of the functions themselves. Functions that are new on each
  // render would be changed props, and every memoized row would render again.
  const commands = useLatest({ acts, reread });
  const { asking } = rows;
  const { handingOver } = handOver;
  // This one belongs to a role change. A removal has its own `handOver.stranded`, which is shown
  // inside its dialog. The member comes from the stored target, because no row is involved when
  // the answer is given.
  const { stranded } = roleChange;

  return (
    <div className="space-y-3">
      <FailureLine words={rows.error} />
      <PeopleTable columns={Object.values(MEMBER_COLUMN_WORDS)} rows={members}>
        {(member) => (
          <MemberRow
            key={member.id}
            member={member}
            isBusy={rows.busyIds.has(member.id)}
            assignableRoles={assignableRoles}
            commands={commands}
          />
        )}
      </PeopleTable>

      {asking && (
        <ConfirmDialog
          open
          danger
          title={memberRemovalWords(asking).title}
          message={memberRemovalWords(asking).question}
          onConfirm={() => void acts.removeAsked()}
          onCancel={rows.cancelRemove}
        />
      )}
      {handingOver && (
        <HandOverAndLeaveDialog
          projectId={projectId}
          handingOver={handingOver}
          sending={handOver.sending}
          sendError={handOver.sendError}
          stranded={handOver.stranded}
          onHandOver={(receiverId) => void acts.handOverTo(receiverId)}
          onConfirmDeletion={() => void acts.confirmHandOverDeletion()}
          onCancelDeletion={handOver.cancelDeletion}
          onClose={handOver.close}
        />
      )}
      {stranded && (
        <ViewDeletionQuestion
          views={stranded.views}
          busy={roleChange.sending}
          onConfirm={() => void acts.confirmRoleChange(stranded.target.member)}
          onCancel={roleChange.cancel}
        />
      )}
    </div>
  );
}

interface MemberRowProps extends Pick<MembersListProps, 'assignableRoles'> {
  member: ProjectMember;
  /**
   * A boolean for this row instead of the whole set of busy ids. When the set grows from empty to
   * one id, only the row with that id gets a changed prop.
   */
  isBusy: boolean;
  /**
   * Call `read()` inside of event handlers. A value read while rendering would grow old in a row
   * that `memo` skips.
   */
  commands: Holder<Pick<ReturnType<typeof useMemberList>, 'acts' | 'reread'>>;
}

/** With hundreds of members, a change must render only its own row again. */
const MemberRow = memo(function MemberRow({ member, isBusy, assignableRoles, commands }: MemberRowProps) {
  // The words depend on the member: in the tests, the person's own row offers to leave where other
  // rows offer to remove. They serve as both the accessible name and the tooltip, as the button
  // shows only an icon.
  const { label } = memberRemovalWords(member);
  return (
    <PeopleRow
      id={member.id}
      cells={[
        <NameCell key="name">{member.name}</NameCell>,
        <EmailCell key="email" email={member.email} />,
        <RoleChips
          key="roles"
          roles={member.roles}
          options={assignableRoles}
          editable={member.can_change_roles}
          isSelf={member.is_self}
          disabled={isBusy}
          onOpen={() => commands.read().reread()}
          onChange={(roles, changed) => void commands.read().acts.changeRoles(member, roles, changed)}
        />,
      ]}
    >
      {member.can_remove && (
        <IconButton
          disabled={isBusy}
          onClick={() => void commands.read().acts.askToRemove(member)}
          tone="danger"
          label={label}
          data-tip={label}
        >
          <Icon name="trash" />
        </IconButton>
      )}
    </PeopleRow>
  );
});
