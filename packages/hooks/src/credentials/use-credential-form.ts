import type { BuiltBody } from '@velmora/core/credentials/credential-draft';
import type { CredentialFormPorts } from '@velmora/core/credentials/credential-form-records';
import { formPermissionChanged } from '@velmora/core/permission/permission-draft';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createPermissionDraftStore } from '../permission/permission-draft-store';
import { useLatest } from '../shared/use-latest';
import { useIsMounted } from '../shared/use-is-mounted';
import { createCredentialFormFlow } from './credential-form-flow';

export interface CredentialFormInput {
  /** Later changes are ignored, so another credential needs a new form. */
  ports: CredentialFormPorts;
  /** Called when the credential was saved, and when it may have been, because the response was lost. */
  afterSave(): unknown;
  onClose(): void;
  /** Called if a save is refused after the form was closed. */
  onRefusedLate(words: string): void;
}

/** The common state of all credential forms: the draft of 權限, and the save for both panes. */
export function useCredentialForm(input: CredentialFormInput & { buildBody(): BuiltBody }) {
  const latest = useLatest(input);
  const isMounted = useIsMounted();
  const [{ permissionDraft, flow }] = useState(() => {
    const permissionDraft = createPermissionDraftStore(input.ports);
    const flow = createCredentialFormFlow({
      isNew: input.ports.isNew,
      save: (body) => latest.read().ports.save(body),
      buildBody: () => latest.read().buildBody(),
      permission: permissionDraft.getState,
      afterSave: () => latest.read().afterSave(),
    });
    const closeOnceSaved = async (save: Promise<boolean>) => {
      const isSaved = await save;
      const { onClose, onRefusedLate } = latest.read();
      // If this form was already closed, `onClose` would close another one that is open now.
      if (isMounted()) {
        if (isSaved) onClose();
      } else if (!isSaved) {
        onRefusedLate(flow.store.getState().error);
      }
      return isSaved;
    };
    return {
      permissionDraft,
      flow: {
        ...flow,
        submit: () => closeOnceSaved(flow.submit()),
        confirmMove: () => closeOnceSaved(flow.confirmMove()),
      },
    };
  });

  useEffect(() => {
    void permissionDraft.getState().load(latest.read().ports.isNew);
  }, [permissionDraft, latest]);

  const { saving, error, waiting } = useStore(flow.store);
  return {
    permissionDraft,
    isPrivatePlace: useStore(permissionDraft, ({ place }) => place?.private ?? false),
    permissionChanged: useStore(permissionDraft, formPermissionChanged),
    saving,
    error,
    question: waiting?.question ?? null,
    submit: flow.submit,
    confirmMove: flow.confirmMove,
    cancelMove: flow.cancelMove,
  };
}
