/*
 * Connects the editor hook of a Facebook page to the shared credential form. The hook holds the
 * brand text, the permission draft and the progress of saving. The frame calls back into it to
 * submit, and to confirm or cancel the move when the hook raises a question. The two tabs edit
 * drafts that belong to the hook, so both are saved by the same submit.
 */
import { CredentialFormFrame } from '@velmora/app-shared/credentials/credential-form-frame';
import { CredentialPermissionTab } from '@velmora/app-shared/credentials/credential-permission-tab';
import {
  BRAND_HELP,
  BRAND_LABEL,
  BRAND_PLACEHOLDER,
  FACEBOOK_PAGE_FORM_TITLE,
  FACEBOOK_PAGE_LABEL,
} from '@velmora/core/credentials/credential-form-words';
import {
  type FacebookPageEditorInput,
  useFacebookPageEditor,
} from '@velmora/hooks/credentials/use-facebook-page-editor';
import { Label } from '@velmora/ui/form/label';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId } from 'react';

/**
 * The name is shown but not edited here. It is split off below, and the remaining fields go to the
 * hook unchanged.
 */
export interface FacebookPageFormDialogProps extends FacebookPageEditorInput {
  /** The name of the page on Facebook. */
  name: string;
}

/** The dialog 「編輯粉專」. */
export function FacebookPageFormDialog({ name, ...input }: FacebookPageFormDialogProps) {
  // `onClose` is part of this input, so the hook receives the same function that the frame gets
  // below.
  const editor = useFacebookPageEditor(input);
  return (
    <CredentialFormFrame
      title={FACEBOOK_PAGE_FORM_TITLE}
      saving={editor.saving}
      error={editor.error}
      move={editor.question}
      saveDisabled={editor.saveDisabled}
      unsaved={editor.unsaved}
      onClose={input.onClose}
      onSubmit={() => void editor.submit()}
      onMoveConfirm={() => void editor.confirmMove()}
      onMoveCancel={editor.cancelMove}
      basic={<FacebookPageBasicTab name={name} brand={editor.box} onBrand={editor.setBox} />}
      permission={
        <CredentialPermissionTab draft={editor.permissionDraft} isPrivatePlace={editor.isPrivatePlace} />
      }
    />
  );
}

export interface FacebookPageBasicTabProps {
  name: string;
  brand: string;
  onBrand(text: string): void;
}

/**
 * Keeps no text of its own: `brand` must come back changed after `onBrand`, or typing has no
 * visible effect.
 */
export function FacebookPageBasicTab({ name, brand, onBrand }: FacebookPageBasicTabProps) {
  // Ties the brand label to its input, with an id that stays unique if the form is rendered more
  // than once.
  const id = useId();
  return (
    <div className="flex flex-col gap-4">
      <Label label={FACEBOOK_PAGE_LABEL}>
        <p className="wrap-anywhere">{name}</p>
      </Label>
      <Label label={BRAND_LABEL} htmlFor={id}>
        <TextInput
          {...NO_PASSWORD_MANAGER_PROPS}
          id={id}
          value={brand}
          placeholder={BRAND_PLACEHOLDER}
          onChange={(typed) => onBrand(String(typed))}
        />
        <StatusText size="xs">{BRAND_HELP}</StatusText>
      </Label>
    </div>
  );
}
