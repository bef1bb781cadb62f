/*
 * Lets a person leave a project by one of two routes. The button calls `openLeave`, after which
 * either a plain confirmation appears or, for someone who owns things in the project, the dialog
 * that hands them over. Both routes end in `callOnGoneAfter`, so `onGone` runs only once a request
 * has reported success.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import {
  LEAVE_CONFIRM_LABEL,
  LEAVE_PROJECT_LABEL,
  leaveQuestion,
} from '@velmora/core/settings/project/profile/profile-words';
import { handOverFailureText } from '@velmora/core/settings/project/members/hand-over';
import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { useHandOver } from '@velmora/hooks/settings/project/members/use-hand-over';
import { useLeave } from '@velmora/hooks/settings/project/profile/use-danger-zone';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { Button } from '@velmora/ui/button/button';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { HandOverAndLeaveDialog } from '../members/hand-over-and-leave-dialog';
import type { WayOutProps } from './way-out-props';

/** A person who owns something in the project must give it to another member first. */
export function LeaveProject({ projectId, projectName, offered, onGone }: WayOutProps) {
  const userId = useWorkspacePage().pageData.currentUser.id;
  const tell = useRefusalToast();
  // The text carries the project's name because the refusal can appear after the dialog was
  // closed, as in 「週末市集」：轉讓失敗.
  const handOver = useHandOver(projectId, (refusal) =>
    tell(lateRefusalOf(projectName, handOverFailureText(refusal))),
  );
  // Taken out as a constant so that the check below narrows it for the dialog.
  const { handingOver } = handOver;
  // Sharing `handOver.store` is what links the leave button to the hand-over dialog.
  const question = useLeave(projectId, handOver.store, { nameOf: () => projectName, tell });

  // Takes a request that has already started. Handing over and confirming a deletion are separate
  // steps with separate promises, so each is passed through here.
  async function callOnGoneAfter(left: Promise<unknown>) {
    if (await left) onGone();
  }

  return (
    <>
      {offered && (
        <Button variant="outline" disabled={question.busy} onClick={() => void question.openLeave(userId)}>
          {LEAVE_PROJECT_LABEL}
        </Button>
      )}
      <ConfirmDialog
        open={question.confirming}
        danger
        title={LEAVE_PROJECT_LABEL}
        message={leaveQuestion(projectName)}
        confirmLabel={LEAVE_CONFIRM_LABEL}
        busy={question.busy}
        error={question.error}
        onCancel={question.cancel}
        onConfirm={() => void callOnGoneAfter(question.leave(userId))}
      />
      {handingOver && (
        <HandOverAndLeaveDialog
          {...handOver}
          projectId={projectId}
          handingOver={handingOver}
          onHandOver={(receiverId) => void callOnGoneAfter(handOver.handOver(receiverId))}
          onConfirmDeletion={() => void callOnGoneAfter(handOver.confirmDeletion())}
          onCancelDeletion={handOver.cancelDeletion}
          onClose={handOver.close}
        />
      )}
    </>
  );
}
