import { fallbackUpdateRequiredAnswer } from '@velmora/core/http/update-required';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import {
  checkEmailVerifyCode,
  resendVerificationEmail,
} from '@velmora/core/verification/verification-requests';
import { rememberChooseAProjectSkip } from '@velmora/core/web/choose-a-project-skip';
import type { StartUpData } from '@velmora/core/web/start-up-data';
import { ChooseAProjectScreen } from '@velmora/shell/screens/choose-a-project-screen';
import { NeedsConnection } from '@velmora/shell/screens/needs-connection';
import { VerifyEmailScreen } from '@velmora/shell/screens/verify-email-screen';
import type { SignOutOutcome } from '@velmora/shell/services/services';
import { WorkspaceProviders } from '@velmora/shell/services/workspace-providers';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { DesktopChat } from '../chat/desktop-chat';
import { createDesktopPlatform } from '../chat/desktop-platform';
import type { ComputerParts } from '../computer-parts/create-computer-parts';
import { mountDesktopShell } from '../shell/mount-desktop-shell';
import { LoginScreen } from '../sign-in/login-screen';
import { createLoginSession } from '../sign-in/login-session';
import { signInThroughTheBrowser } from '../sign-in/sign-in-through-the-browser';
import type { ShellRail } from '../title-bar/shell-rail';
import type { WindowRoot } from '../title-bar/window-root';
import type { DesktopBootHandlers } from './boot-desktop';
import { downloadPageOf } from './client-name';
import type { DeviceClearing } from './device-clearing';
import type { RefusalScreens } from './refusal-screens';
import { START_PATH } from './start-path';
import type { SiteRequests } from './start-site-requests';

export interface BootHandlersParts {
  siteAddress: string;
  bridge: VelmoraDesktop;
  windowRoot: WindowRoot;
  screens: RefusalScreens;
  site: SiteRequests;
  computer: ComputerParts;
  chat: Pick<DesktopChat, 'followTheRouter'>;
  shellRail: StoreApi<ShellRail>;
  localMemory: LocalMemory;
  deviceClearing: DeviceClearing;
  signOut(): Promise<SignOutOutcome>;
  goTo(address: string): void;
  reload(): void;
}

/** What each outcome of the start draws. */
export function desktopBootHandlers(parts: BootHandlersParts): DesktopBootHandlers {
  const { siteAddress, bridge, windowRoot, screens, site, computer, shellRail, localMemory } = parts;
  const { deviceClearing, signOut, goTo, reload } = parts;
  const { http, tokens } = site;

  const platformFor = ({ siteUrl }: StartUpData) =>
    createDesktopPlatform({
      ...computer,
      siteAddress,
      publicSiteAddress: siteUrl,
      files: bridge.files,
      fileUpload: site.fileUploadFor(siteUrl),
    });

  const handlers: DesktopBootHandlers = {
    login() {
      const session = createLoginSession({
        signIn: () => signInThroughTheBrowser({ signIn: bridge.signIn, siteAddress, tokens }),
        cancel: () => bridge.signIn.cancel(),
        async signedIn() {
          await deviceClearing.clear();
          goTo(START_PATH);
        },
      });
      windowRoot.draw(<LoginScreen session={session} />);
    },

    'needs-connection': () => windowRoot.draw(<NeedsConnection onRetry={reload} />),

    'verify-email': () =>
      windowRoot.draw(
        <VerifyEmailScreen
          checkCode={(code) => checkEmailVerifyCode(http, code)}
          resendEmail={() => resendVerificationEmail(http)}
          onVerified={reload}
          onRetry={reload}
          onSignOut={() => void signOut()}
        />,
      ),

    'verify-phone': () => screens.showVerifyPhone(),

    'update-required': () =>
      screens.showUpdateRequired(
        screens.updateRequired() ?? fallbackUpdateRequiredAnswer(downloadPageOf(siteAddress)),
      ),

    'choose-a-project': (startUp) =>
      windowRoot.draw(
        <WorkspaceProviders http={http} platform={platformFor(startUp)}>
          <ChooseAProjectScreen
            onEntered={reload}
            onSkip={() => {
              rememberChooseAProjectSkip(localMemory, startUp.currentUser.id);
              handlers.shell(startUp);
            }}
            onSignOut={() => void signOut()}
          />
        </WorkspaceProviders>,
      ),

    shell(startUp) {
      // A page that was turned away during the start begins no work.
      if (screens.updateRequired()) return;
      const stop = mountDesktopShell(windowRoot.root, {
        siteAddress,
        startUp,
        http,
        keptViewsFor: site.keptViewsFor,
        connectivity: site.connectivity,
        signOut,
        signOutHasBegun: tokens.signOutHasBegun,
        platform: platformFor(startUp),
        updates: bridge.updates,
        titleBarMenus: bridge.titleBarMenus,
        shellRail,
        companions: computer.companions(),
        followTheRouter: parts.chat.followTheRouter,
        reload,
      });
      screens.shellMounted(stop);
    },
  };
  return handlers;
}
