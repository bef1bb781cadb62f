import {
  accountPayloadFor,
  editorNoteOf,
  fieldsOf,
  holdsTypedData,
  payloadFor,
  withFirstKind,
  withKind,
  type BuiltBody,
} from '@velmora/core/credentials/credential-draft';
import type { CredentialDraft, CredentialFormStart } from '@velmora/core/credentials/credential-form-records';
import { CREDENTIAL_KINDS_FAILED } from '@velmora/core/credentials/credential-form-words';
import { useState } from 'react';
import { useCredentialForm, type CredentialFormInput } from './use-credential-form';
import { useCredentialKinds } from './use-credential-kinds';

export interface CredentialEditorInput extends CredentialFormInput {
  /** Null for a new credential. */
  initial: CredentialFormStart | null;
}

/** The state of 「新增憑證」 and 「編輯憑證」. What is typed is only stored here, and dropped together with the form. */
export function useCredentialEditor({ initial, ...input }: CredentialEditorInput) {
  const start: CredentialDraft = { name: initial?.name ?? '', type: initial?.type ?? '', data: {} };
  const [held, setHeld] = useState(start);
  const { kinds, status: kindsStatus } = useCredentialKinds();
  const isNew = initial === null;
  const account = initial?.account ?? null;
  const shown = (draft: CredentialDraft) => (isNew ? withFirstKind(draft, kinds) : draft);
  // The first change also stores the kind of credential, so that reading the kinds later does not change it.
  const change = (step: (draft: CredentialDraft) => CredentialDraft) =>
    setHeld((draft) => step(shown(draft)));

  const draft = shown(held);
  const fields = account ? [] : fieldsOf(kinds, draft);
  const buildBody = (): BuiltBody => {
    if (account) return accountPayloadFor(draft);
    if (kindsStatus === 'failed') return { ok: false, why: CREDENTIAL_KINDS_FAILED };
    return payloadFor(draft, isNew, fields);
  };
  const { permissionChanged, ...form } = useCredentialForm({ ...input, buildBody });

  return {
    ...form,
    isNew,
    account,
    draft,
    /** Until the kinds were read, it is unknown which inputs are required. */
    saveDisabled: !account && kindsStatus === 'loading',
    kindsStatus,
    kindOptions: kinds.map(({ value, label }) => ({ value, label })),
    fields,
    note: editorNoteOf(kinds, draft),
    unsaved: permissionChanged || draft.name !== start.name || holdsTypedData(draft),
    setName: (name: string) => change((now) => ({ ...now, name })),
    setKind: (type: string) => change((now) => withKind(now, type)),
    setField: (key: string, text: string) =>
      change((now) => ({ ...now, data: { ...now.data, [key]: text } })),
  };
}
