import { createStore, type StoreApi } from 'zustand/vanilla';
import type { SignInOutcome } from './sign-in-through-the-browser';

export const SIGN_IN_MESSAGES: Record<Exclude<SignInOutcome, 'signed-in'>, string> = {
  failed: '登入沒有完成，請再試一次。',
  'timed-out': '等了很久都沒有收到登入結果，請再試一次。',
  cancelled: '已取消登入。',
  'not-kept':
    '這台電腦沒有可以保存登入的鑰匙圈，所以無法登入。Linux 需要 GNOME Keyring 或 KWallet，裝好並解鎖後請重新開啟 Velmora。',
};

export interface LoginSession {
  /** Whether the person is being signed in. */
  waiting: boolean;
  /** Why the last sign-in failed. Null if it did not. */
  message: string | null;
  signIn(): Promise<void>;
  cancel(): void;
}

export interface LoginSessionParts {
  signIn(): Promise<SignInOutcome>;
  /** Stops waiting for the browser. The running sign-in then returns "cancelled". */
  cancel(): Promise<void>;
  /** Called after a successful sign-in. */
  signedIn(): void | Promise<void>;
}

/** Holds what the Login Screen shows, and the actions of its buttons. */
export function createLoginSession({ signIn, cancel, signedIn }: LoginSessionParts): StoreApi<LoginSession> {
  return createStore<LoginSession>()((set, get) => ({
    waiting: false,
    message: null,
    async signIn() {
      if (get().waiting) return;
      set({ waiting: true, message: null });
      const outcome = await signIn();
      if (outcome !== 'signed-in') return set({ waiting: false, message: SIGN_IN_MESSAGES[outcome] });
      // Stays `waiting` until the page is left. Otherwise, a second sign-in could begin while the device is being
      // cleared.
      await signedIn();
      set({ waiting: false });
    },
    cancel: () => void cancel(),
  }));
}
