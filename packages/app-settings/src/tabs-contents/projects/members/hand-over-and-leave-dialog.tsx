/*
 * Asks who receives the work of a member before that member goes. The members are read here and
 * reduced to the possible receivers, and confirming passes the id of the chosen one to
 * `onHandOver`. Nothing is sent from here: the parent owns the request and returns its progress,
 * its error and the views in question as props. While `stranded` is set, a second question appears
 * inside the dialog, and its answer goes back to the parent too.
 */
import { toVisibleText } from '@velmora/core/text/visible-text';
import { mapRead, readOf, rowsOf, unreadWords } from '@velmora/core/async/read';
import {
  HAND_OVER_RECEIVER_LABEL,
  HAND_OVER_WORDS,
  type HandOver,
  ownedWorkLine,
  receiversOf,
} from '@velmora/core/settings/project/members/hand-over';
import { MEMBERS_READ_FAILED } from '@velmora/core/settings/project/members/member-words';
import type { HandOverState } from '@velmora/hooks/settings/project/members/hand-over-store';
import { useMembers } from '@velmora/hooks/settings/project/members/members-query';
import { Button } from '@velmora/ui/button/button';
import { ComboboxSelect } from '@velmora/ui/form/combobox/combobox-select';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useId, useState } from 'react';
import { FailureLine } from '../../failure-line';
import { ViewDeletionQuestion } from '../../view-deletion-question';

/**
 * `handingOver` is taken out of the state and declared again as required, because the list mounts
 * this dialog only while there is something to hand over.
 */
export interface HandOverAndLeaveDialogProps extends Omit<HandOverState, 'handingOver'> {
  projectId: string;
  handingOver: HandOver;
  onHandOver(receiverId: string): void;
  onConfirmDeletion(): void;
  onCancelDeletion(): void;
  onClose(): void;
}

/** Nobody can leave a project while they own something in it. This dialog gives all of it to another member. */
export function HandOverAndLeaveDialog({
  projectId,
  handingOver: { memberId, mode, ownedWork },
  sending,
  sendError,
  stranded,
  onHandOver,
  onConfirmDeletion,
  onCancelDeletion,
  onClose,
}: HandOverAndLeaveDialogProps) {
  // One read serves three places below: its rows become the receivers, `unreadWords` turns it into
  // the placeholder of the field, and `ReadFailed` shows its error.
  const read = mapRead(readOf(useMembers(projectId), MEMBERS_READ_FAILED), ({ data }) => data);
  const members = rowsOf(read);
  const receivers = receiversOf(members, memberId);
  // Only the id of the choice is kept, and the receiver is looked up again on each render. If "a"
  // is picked and a later read has only "b" and "c", the receiver is undefined: the field is empty
  // and the confirm button is disabled, although `picked` is still "a".
  const [picked, setPicked] = useState<string | null>(null);
  // The chosen person may have left the project since.
  const receiver = receivers.find(({ value }) => value === picked);
  const receiverFieldId = useId();
  // `mode` selects the title, the lead, the confirm button and the closing words together, so they
  // can't contradict each other.
  const words = HAND_OVER_WORDS[mode];

  return (
    <ModalShell
      title={words.title}
      onClose={onClose}
      saving={sending}
      bodyClass="flex flex-col gap-4 p-4"
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            取消
          </Button>
          <Button
            variant="danger"
            disabled={!receiver || sending}
            onClick={() => receiver && onHandOver(String(receiver.value))}
          >
            {words.confirm}
          </Button>
        </>
      }
    >
      <p>{words.lead}</p>
      <div className="rounded-md bg-surface-4 px-3 py-2 ring ring-line">
        {mode === 'remove' && <MemberName member={members.find(({ id }) => id === memberId)} />}
        <ul>
          {ownedWork.map((work) => (
            <li key={work.kind}>{ownedWorkLine(work)}</li>
          ))}
        </ul>
      </div>
      <Label label={HAND_OVER_RECEIVER_LABEL} htmlFor={receiverFieldId}>
        <ComboboxSelect
          id={receiverFieldId}
          options={receivers}
          placeholder={unreadWords(read)}
          searchHints
          value={receiver?.value ?? null}
          onChange={(value) => setPicked(value === null ? null : String(value))}
        />
        <ReadFailed read={read} />
      </Label>
      <StatusText>{words.after}</StatusText>
      <FailureLine words={sendError} />
      {stranded && (
        <ViewDeletionQuestion
          views={stranded.views}
          busy={sending}
          onConfirm={onConfirmDeletion}
          onCancel={onCancelDeletion}
        />
      )}
    </ModalShell>
  );
}

/** The dialog only speaks of "this member", and may open a while after the press on their row. So it shows the name. */
function MemberName({ member }: { member: { name: string; email: string } | undefined }) {
  // `member` is undefined when the members read so far don't include this id, and then nothing is
  // rendered.
  return (
    member && (
      <p className="wrap-anywhere">
        <span className="font-semibold">{toVisibleText(member.name)}</span>{' '}
        <span className="text-muted">{toVisibleText(member.email)}</span>
      </p>
    )
  );
}
