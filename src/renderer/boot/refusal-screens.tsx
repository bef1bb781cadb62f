import type { HttpClient } from '@velmora/core/http/http-client';
import type { UpdateRequiredAnswer } from '@velmora/core/http/update-required';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { ShellRail } from '../title-bar/shell-rail';
import type { WindowRoot } from '../title-bar/window-root';
import type { ShellToasts } from './once-words-are-copied';

export interface VerifyPhoneParts {
  http: HttpClient;
  signOut(): unknown;
}

/**
 * The two screens that can replace the current one at any time, because the site has refused a request. If text was
 * typed there that is not saved, the person can copy it first.
 */
export interface RefusalScreens {
  /** Only the first call counts, and no other screen replaces this one. */
  showUpdateRequired(answer: UpdateRequiredAnswer): void;
  updateRequired(): UpdateRequiredAnswer | null;
  /** Does nothing before `offerVerifyPhone` was called. */
  showVerifyPhone(): Promise<void>;
  offerVerifyPhone(parts: VerifyPhoneParts): void;
  shellMounted(shell: MountedShell): void;
  /** Returns the toasts of the shell, or null if none is on the screen. */
  toasts(): ShellToasts | null;
}

export interface MountedShell {
  /** Stops the shell's work that is independent of its screen. */
  stop(): void;
  toasts: ShellToasts;
}

export interface RefusalScreensParts {
  windowRoot: WindowRoot;
  shellRail: StoreApi<ShellRail>;
  updates: VelmoraDesktop['updates'];
  /** Reloads the page. */
  reload(): void;
}

export function createRefusalScreens(parts: RefusalScreensParts): RefusalScreens {
  const { windowRoot, shellRail, updates, reload } = parts;
  let heldAnswer: UpdateRequiredAnswer | null = null;
  let phoneParts: VerifyPhoneParts | null = null;
  let shell: MountedShell | null = null;

  /** The person has copied their text, so nothing asks for it again, neither here nor in another window. */
  function shellIsGone(): void {
    shell?.stop();
    shell = null;
    pageUnsavedWork.allowClosing();
  }

  async function untilTextIsCopied(reason: string): Promise<void> {
    if (!shell) return;
    const { onceWordsAreCopied } = await import('./once-words-are-copied');
    await onceWordsAreCopied(shell.toasts, 'close', reason);
  }

  async function drawUpdateRequired({ message, updateUrl }: UpdateRequiredAnswer): Promise<void> {
    const { UpdateRequiredScreen } = await import('./update-required-screen');
    shellRail.getState().hide();
    windowRoot.holdForUpdate(
      <UpdateRequiredScreen
        message={message}
        updateUrl={updateUrl}
        onOpenDownloadPage={(address) => window.open(address)}
        updates={updates}
      />,
    );
    shellIsGone();
  }

  return {
    showUpdateRequired(answer) {
      if (heldAnswer) return;
      heldAnswer = answer;
      void untilTextIsCopied('Velmora 需要更新才能繼續').then(() => drawUpdateRequired(answer));
    },
    updateRequired: () => heldAnswer,

    async showVerifyPhone() {
      if (!phoneParts) return;
      const [{ VerifyPhoneScreen }, { checkPhoneVerifyCode, sendPhoneVerifyCode }] = await Promise.all([
        import('@velmora/shell/screens/verify-phone-screen'),
        import('@velmora/core/verification/verification-requests'),
      ]);
      const { http, signOut } = phoneParts;
      await untilTextIsCopied('需要先驗證手機才能繼續');
      shellRail.getState().hide();
      windowRoot.draw(
        <VerifyPhoneScreen
          sendCode={(phone) => sendPhoneVerifyCode(http, phone)}
          checkCode={(code) => checkPhoneVerifyCode(http, code)}
          onVerified={reload}
          onSignOut={() => void signOut()}
        />,
      );
      shellIsGone();
    },
    offerVerifyPhone: (offered) => void (phoneParts = offered),
    shellMounted: (mounted) => void (shell = mounted),
    toasts: () => shell?.toasts ?? null,
  };
}
