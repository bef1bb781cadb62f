import { isEmailText } from '@velmora/core/form/is-email-text';
import { errorMessage } from '@velmora/core/http/failure-lines';
import {
  INVITE_EMAIL_WRONG,
  INVITE_FAILED,
  inviteSentNote,
} from '@velmora/core/settings/project/joining/joining-words';
import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import { createStore } from 'zustand/vanilla';

export interface InviteFormState {
  email: string;
  /** Why the last invitation was not sent, or an empty text. */
  error: string;
  /** A message with the address of the last sent invitation, or an empty text. */
  success: string;
  sending: boolean;
  /** The address of the last invitation. The input may already contain the next one. */
  address: string;
  /** Whether something else was in the input when the last address was refused, such as the next one. */
  hasOtherText: boolean;
}

export interface InviteForm extends InviteFormState {
  type(value: string): void;
  submit(): Promise<void>;
}

export const mayInvite = ({ sending, email }: InviteFormState): boolean => !sending && email.trim() !== '';

export function createInviteForm({ invite }: { invite(email: string): Promise<unknown> }) {
  return createStore<InviteForm>((set, get) => ({
    email: '',
    error: '',
    success: '',
    sending: false,
    address: '',
    hasOtherText: false,
    type: (email) => set({ email }),
    async submit() {
      if (!mayInvite(get())) return;
      const { email: typed } = get();
      const address = typed.trim();
      if (!isEmailText(address)) return set({ error: INVITE_EMAIL_WRONG, success: '', hasOtherText: false });

      // The person may have typed the next address behind this one.
      const keepNext = () =>
        afterComposition(() =>
          set(({ email }) => ({ email: email.startsWith(typed) ? email.slice(typed.length) : email })),
        );
      set({ sending: true, error: '', success: '', address, hasOtherText: false });
      try {
        await invite(address);
        set({ success: inviteSentNote(address) });
        keepNext();
      } catch (error) {
        const { email } = get();
        set({ error: errorMessage(error, INVITE_FAILED), hasOtherText: email !== typed });
        // Without an @, it is the rest of the refused address, such as a missing ".tw".
        if (email.slice(typed.length).includes('@')) keepNext();
      } finally {
        set({ sending: false });
      }
    },
  }));
}
