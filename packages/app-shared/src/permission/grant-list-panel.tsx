import type { ReactNode } from 'react';
import { failedRead, type NoneWords } from '@velmora/core/async/read';
import { mayChangePermissions } from '@velmora/core/permission/grant-list';
import type { Grant } from '@velmora/core/permission/permission-answer';
import type { DraftStatus } from '@velmora/core/permission/permission-draft';
import {
  CANDIDATES_READ_FAILED,
  GRANT_MANAGE_TITLE,
  PERMISSION_LOADING,
  PERMISSION_READ_FAILED,
} from '@velmora/core/permission/permission-words';
import type { PermissionDraftState } from '@velmora/hooks/permission/permission-draft-store';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { PermissionManageInput } from './permission-manage-input';
import { PermissionsListTable, type RowNote } from './permissions-list-table';

/**
 * The part of a draft that the panel needs. A full permission draft fits, and so does the smaller draft of a list
 * without an owner and a place.
 */
export type GrantListDraft = Pick<
  PermissionDraftState,
  | 'status'
  | 'mayManage'
  | 'grants'
  | 'kinds'
  | 'permissionOptions'
  | 'candidateStatus'
  | 'candidateKinds'
  | 'candidates'
  | 'add'
  | 'changePermissions'
  | 'remove'
> &
  Partial<Pick<PermissionDraftState, 'owner' | 'findPerson' | 'readAgain'>>;

export interface GrantListPanelProps {
  draft: GrantListDraft;
  emptyNote: NoneWords;
  /** False for a list that cannot contain people. It then does not offer 所有用戶. */
  takesPeople?: boolean;
  /** A Grant List that is defined elsewhere. It is shown as text in place of the draft's. */
  followedList?: readonly Grant[] | null;
  rowNote?: RowNote;
  beforeList?: ReactNode;
}

/** 權限管理 and one Grant List. The caller sets the space between them. */
export function GrantListPanel({
  draft,
  emptyNote,
  takesPeople = true,
  followedList,
  rowNote,
  beforeList,
}: GrantListPanelProps) {
  const editable = draft.mayManage && !followedList;
  return (
    <PermissionReadStatus status={draft.status} readAgain={draft.readAgain}>
      {beforeList}
      {editable && draft.candidateStatus === 'ready' && (
        <Label label={GRANT_MANAGE_TITLE}>
          <PermissionManageInput
            kinds={draft.candidateKinds}
            candidates={draft.candidates}
            permissionOptions={draft.permissionOptions}
            findPerson={takesPeople ? draft.findPerson : undefined}
            ownerId={draft.owner?.id}
            onAdd={draft.add}
          />
        </Label>
      )}
      {editable && draft.candidateStatus === 'failed' && (
        <ReadFailed
          read={failedRead(CANDIDATES_READ_FAILED, draft.readAgain)}
          data-test="permission-candidates-failed"
        />
      )}
      <PermissionsListTable
        grants={followedList ?? draft.grants}
        kinds={draft.kinds}
        permissionOptions={draft.permissionOptions}
        emptyNote={emptyNote}
        editable={editable}
        mayChangePermissions={(grant) => mayChangePermissions(draft.candidates, grant)}
        rowNote={rowNote}
        onChangePermissions={draft.changePermissions}
        onRemove={draft.remove}
      />
    </PermissionReadStatus>
  );
}

interface PermissionReadStatusProps {
  status: DraftStatus;
  readAgain?: (() => void) | undefined;
  children?: ReactNode;
}

/** Until everything is read, and if that fails, one line replaces the content. */
export function PermissionReadStatus({ status, readAgain, children }: PermissionReadStatusProps) {
  if (status === 'loading')
    return <StatusText data-test="permission-loading">{PERMISSION_LOADING}</StatusText>;
  if (status !== 'failed') return children;
  return <ReadFailed read={failedRead(PERMISSION_READ_FAILED, readAgain)} data-test="permission-failed" />;
}
