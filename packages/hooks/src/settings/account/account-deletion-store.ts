/*
 * Asks for the email of the account before removing it, and holds the state of that question.
 * `confirm` calls `remove` only if the typed text matches, and remembers between attempts whether
 * an earlier one may have reached the site. That memory decides how a later 401 is read.
 */
import { errorMessage } from '@velmora/core/http/failure-lines';
import { failureOf, mayHaveBeenDone } from '@velmora/core/http/request-failures';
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
  // Kept outside the state, so closing and reopening the question does not reset it.
  let mayBeDeleted = false;

  return createStore<AccountDeletionQuestion>((set, get) => ({
    open: false,
    typedEmail: '',
    busy: false,
    error: '',
    openDelete: () => set({ open: true, typedEmail: '', error: '' }),
    type: (typedEmail) => set({ typedEmail }),
    // Only hides the question: a removal that is running goes on, and `busy` stays set until it
    // ends.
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
        // If an earlier attempt got no response, a refused sign-in means that the account no longer exists.
        const isDeleted = mayBeDeleted && failureOf(error)?.status === 401;
        // Updated after `isDeleted` is worked out, so a failure does not count as its own earlier
        // attempt. A lost response gives false and sets this; a 401 on the next attempt then gives
        // true.
        mayBeDeleted ||= mayHaveBeenDone(error);
        set(
          isDeleted
            ? { busy: false, open: false }
            : { busy: false, error: errorMessage(error, DELETE_ACCOUNT_FAILED) },
        );
        return isDeleted;
      }
    },
  }));
}
