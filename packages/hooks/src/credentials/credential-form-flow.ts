import type { BuiltBody } from '@velmora/core/credentials/credential-draft';
import type { CredentialBody } from '@velmora/core/credentials/credential-form-records';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { moveQuestion, type MoveQuestion } from '@velmora/core/permission/move-question';
import { changedPermissionFields } from '@velmora/core/permission/permission-draft';
import type { StoreApi } from 'zustand/vanilla';
import type { PermissionDraftState } from '../permission/permission-draft-store';
import { createPermissionSave, type PermissionSaveState } from '../permission/permission-save';

export interface CredentialFormFlowOptions {
  isNew: boolean;
  save(body: CredentialBody): Promise<unknown>;
  /** What 基本 sends, as it stands now. */
  buildBody(): BuiltBody;
  /** The draft of 權限, as it stands now. */
  permission(): PermissionDraftState;
  /** Reads the list of credentials again. */
  afterSave(): unknown;
}

/** Each command resolves with whether the save landed. */
export interface CredentialFormFlow {
  store: StoreApi<PermissionSaveState<CredentialBody, MoveQuestion>>;
  submit(): Promise<boolean>;
  confirmMove(): Promise<boolean>;
  cancelMove(): void;
}

/** One form's save. It takes both panes, and asks first when it moves the credential. */
export function createCredentialFormFlow(options: CredentialFormFlowOptions): CredentialFormFlow {
  const { store, submit, confirm, cancel, refuse } = createPermissionSave(async (body: CredentialBody) => {
    // The credential is saved even if the list cannot be read. Reported as a failure, it would be saved a second
    // time.
    const readListAgain = () =>
      Promise.resolve()
        .then(() => options.afterSave())
        .catch(() => {});
    try {
      await options.save(body);
    } catch (failure) {
      if (mayHaveBeenDone(failure)) void readListAgain();
      throw failure;
    }
    await readListAgain();
  });

  return {
    store,
    async submit() {
      if (store.getState().saving) return false;
      const built = options.buildBody();
      if (!built.ok) {
        refuse(built.why);
        return false;
      }
      const permission = options.permission();
      // The permissions of a saved credential are only sent if they were edited here. An old copy would bring back
      // rights that somebody has taken away meanwhile.
      const fields = options.isNew ? permission.saveFields() : changedPermissionFields(permission);
      return submit({ ...built.payload, ...fields }, moveQuestion(permission));
    },
    confirmMove: confirm,
    cancelMove: cancel,
  };
}
