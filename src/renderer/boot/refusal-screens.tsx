import type { HttpClient } from '@velmora/core/http/http-client';
import type { UpdateRequiredAnswer } from '@velmora/core/http/update-required';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { ShellRail } from '../title-bar/shell-rail';
import type { WindowRoot } from '../title-bar/window-root';
import { UpdateRequiredScreen } from './update-required-screen';

export interface VerifyPhoneParts {
  http: HttpClient;
  signOut(): unknown;
}

/** The two screens that a refusal of the site draws at any moment, over whatever is on screen. */
export interface RefusalScreens {
  /** Only the first answer counts, and no other screen replaces it. */
  showUpdateRequired(answer: UpdateRequiredAnswer): void;
  updateRequired(): UpdateRequiredAnswer | null;
  /** Draws nothing before its parts were offered. */
  showVerifyPhone(): Promise<void>;
  offerVerifyPhone(parts: VerifyPhoneParts): void;
  /** Hands over what ends the work of the shell on screen. */
  shellMounted(stop: () => void): void;
}

export interface RefusalScreensParts {
  windowRoot: WindowRoot;
  shellRail: StoreApi<ShellRail>;
  updates: VelmoraDesktop['updates'];
  /** Loads the page again. */
  reload(): void;
}

export function createRefusalScreens(parts: RefusalScreensParts): RefusalScreens {
  const { windowRoot, shellRail, updates, reload } = parts;
  let heldAnswer: UpdateRequiredAnswer | null = null;
  let phoneParts: VerifyPhoneParts | null = null;
  let stopShell = () => {};

  return {
    showUpdateRequired(answer) {
      if (heldAnswer) return;
      heldAnswer = answer;
      shellRail.getState().hide();
      windowRoot.holdForUpdate(
        <UpdateRequiredScreen
          message={answer.message}
          updateUrl={answer.updateUrl}
          onOpenDownloadPage={(address) => window.open(address)}
          updates={updates}
        />,
      );
      stopShell();
    },
    updateRequired: () => heldAnswer,

    async showVerifyPhone() {
      if (!phoneParts) return;
      const [{ VerifyPhoneScreen }, { checkPhoneVerifyCode, sendPhoneVerifyCode }] = await Promise.all([
        import('@velmora/shell/screens/verify-phone-screen'),
        import('@velmora/core/verification/verification-requests'),
      ]);
      const { http, signOut } = phoneParts;
      shellRail.getState().hide();
      windowRoot.draw(
        <VerifyPhoneScreen
          sendCode={(phone) => sendPhoneVerifyCode(http, phone)}
          checkCode={(code) => checkPhoneVerifyCode(http, code)}
          onVerified={reload}
          onSignOut={() => void signOut()}
        />,
      );
      stopShell();
    },
    offerVerifyPhone: (offered) => void (phoneParts = offered),
    shellMounted: (stop) => void (stopShell = stop),
  };
}
