/*
 * Adds a single text box to the common credential form and builds the saved body from it.
 */
import { brandMaySave, brandUnsaved } from '@velmora/core/credentials/brand';
import { useState } from 'react';
import { useCredentialForm, type CredentialFormInput } from './use-credential-form';

export interface FacebookPageEditorInput extends CredentialFormInput {
  /** The saved Brand, or null. */
  brand: string | null;
}

/** The state of the form 「編輯粉專」. */
export function useFacebookPageEditor({ brand, ...input }: FacebookPageEditorInput) {
  const [box, setBox] = useState(brand ?? '');
  const saveDisabled = !brandMaySave(box, brand);
  const { permissionChanged, submit, ...form } = useCredentialForm({
    ...input,
    // Only spaces become null, and " a " is sent as "a".
    buildBody: () => ({ ok: true, payload: { post_prompt: box.trim() || null } }),
  });
  return {
    ...form,
    box,
    setBox,
    saveDisabled,
    unsaved: permissionChanged || brandUnsaved(box, brand),
    // Also guards a submit that does not come from the button: it sends nothing and resolves to
    // false, as a refused save does.
    submit: () => (saveDisabled ? Promise.resolve(false) : submit()),
  };
}
