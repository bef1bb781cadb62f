/*
 * Joins the credential editor hook to the visible dialog. `useCredentialEditor` supplies the state
 * and actions, and `CredentialFormFrame` supplies the tabs, the buttons and the question about a
 * move. Saving can take two steps: `submit` runs first, and if `question` is then set, the frame
 * shows it and continues with `confirmMove` or drops it with `cancelMove`.
 */
import { CREDENTIAL_EDIT_TITLE, CREDENTIAL_NEW_TITLE } from '@velmora/core/credentials/credential-form-words';
import {
  useCredentialEditor,
  type CredentialEditorInput,
} from '@velmora/hooks/credentials/use-credential-editor';
import { CredentialAccountBasicTab } from './credential-account-basic-tab';
import { CredentialBasicTab } from './credential-basic-tab';
import { CredentialFormFrame } from './credential-form-frame';
import { CredentialPermissionTab } from './credential-permission-tab';

export interface CredentialFormDialogProps extends CredentialEditorInput {
  /** Given only by a client that can run Google's file chooser on its own pages. */
  onOpenDrivePicker?: (path: string) => void;
}

/** The dialogs 「新增憑證」 and 「編輯憑證」. */
export function CredentialFormDialog({ onOpenDrivePicker, ...input }: CredentialFormDialogProps) {
  // `onOpenDrivePicker` is split off in the parameter list, so the hook receives only its own
  // input.
  const editor = useCredentialEditor(input);
  // `account` decides which basic tab is drawn. Both variants take the name from the same draft
  // and change it with `setName`.
  const { account, draft } = editor;
  return (
    <CredentialFormFrame
      title={editor.isNew ? CREDENTIAL_NEW_TITLE : CREDENTIAL_EDIT_TITLE}
      saving={editor.saving}
      error={editor.error}
      move={editor.question}
      saveDisabled={editor.saveDisabled}
      unsaved={editor.unsaved}
      onClose={input.onClose}
      onSubmit={() => void editor.submit()}
      onMoveConfirm={() => void editor.confirmMove()}
      onMoveCancel={editor.cancelMove}
      basic={
        account ? (
          <CredentialAccountBasicTab
            account={account}
            name={draft.name}
            onName={editor.setName}
            onOpenDrivePicker={onOpenDrivePicker}
          />
        ) : (
          <CredentialBasicTab
            draft={draft}
            isNew={editor.isNew}
            kinds={editor.kindOptions}
            kindsStatus={editor.kindsStatus}
            fields={editor.fields}
            note={editor.note}
            onName={editor.setName}
            onKind={editor.setKind}
            onField={editor.setField}
          />
        )
      }
      permission={
        <CredentialPermissionTab draft={editor.permissionDraft} isPrivatePlace={editor.isPrivatePlace} />
      }
    />
  );
}
