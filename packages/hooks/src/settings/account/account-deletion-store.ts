import { errorMessage } from '@velmora/core/http/failure-lines';
import { DELETE_ACCOUNT_FAILED, deleteEmailMatches } from '@velmora/core/settings/account/account-deletion';
import { createStore } from 'zustand/vanilla';

export interface AccountDeletionQuestion {
  open: boolean;
  typedEmail: string;
  busy: boolean;
  error: string;
  openDelete(): void;
  type(words: string): void;
  cancel(): void;
  /** Returns whether the account was deleted. `email` is the address of the account. */
  confirm(email: string): Promise<boolean>;
}

export function createAccountDeletionStore({ remove }: { remove(typedEmail: string): Promise<void> }) {
  return createStore<AccountDeletionQuestion>((set, get) => ({
    open: false,
    typedEmail: '',
    busy: false,
    error: '',
    openDelete: () => set({ open: true, typedEmail: '', error: '' }),
    type: (typedEmail) => set({ typedEmail }),
    cancel: () => set({ open: false }),
    async confirm(email) {
      const { busy, typedEmail } = get();
      if (busy || !deleteEmailMatches(typedEmail, email)) return false;

      set({ busy: true, error: '' });
      try {
        await remove(typedEmail.trim());
        set({ busy: false, open: false });
        return true;
      } catch (error) {
        set({ busy: false, error: errorMessage(error, DELETE_ACCOUNT_FAILED) });
        return false;
      }
    },
  }));
}
