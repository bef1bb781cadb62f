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
  /** Returns the current values of the pane 基本 for the request. */
  buildBody(): BuiltBody;
  /** Returns the current draft of the pane 權限. */
  permission(): PermissionDraftState;
  /** Reads the list of credentials again. */
  afterSave(): unknown;
}

/** Each function resolves to whether the credential was saved. */
export interface CredentialFormFlow {
  store: StoreApi<PermissionSaveState<CredentialBody, MoveQuestion>>;
  submit(): Promise<boolean>;
  confirmMove(): Promise<boolean>;
  cancelMove(): void;
}

/** Saves a credential with the values of both panes. If it would be moved, the person is asked first. */
export function createCredentialFormFlow(options: CredentialFormFlowOptions): CredentialFormFlow {
  const { store, submit, confirm, cancel, refuse } = createPermissionSave(async (body: CredentialBody) => {
    // If the list cannot be read, the credential is saved all the same. If this was reported as a failure, the person
    // would save it a second time.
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
      // For an existing credential, only permissions that were edited here are sent. Others may be out of date and
      // would restore what somebody has removed.
      const fields = options.isNew ? permission.saveFields() : changedPermissionFields(permission);
      return submit({ ...built.payload, ...fields }, moveQuestion(permission));
    },
    confirmMove: confirm,
    cancelMove: cancel,
  };
}
