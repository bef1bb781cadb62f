import { rememberChooseAProjectSkip } from '@velmora/core/web/start-up/choose-a-project-skip';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';
import { isWorkspaceAppName } from '@velmora/core/workspace/workspace-apps';
import { loadAppAhead } from '@velmora/shell/frame/app-host/lazy-app-of';
import type { WorkspaceAppEntry } from '@velmora/shell/services/services';
import { WorkspaceProviders } from '@velmora/shell/services/workspace-providers';
import { pageServices } from '@velmora/sync/web/page-services';
import { createDesktopPlatform } from '../chat/desktop-platform';
import { openBoldFontEarly } from '../fonts/open-bold-font-early';
import { DESKTOP_WORKSPACE_APPS } from '../shell/desktop-apps';
import { mountDesktopShell } from '../shell/mount-desktop-shell';
import type { DesktopBootHandlers } from './boot-desktop';
import type { BootHandlersParts } from './desktop-boot-handlers';
import { followSiteTime } from './follow-site-time';

export type SignedInHandlers = Pick<DesktopBootHandlers, 'verify-email' | 'choose-a-project' | 'shell'>;

/** Returns the app to which the current address belongs, or null. */
function firstApp(): WorkspaceAppEntry | null {
  const name = location.pathname.split('/')[1];
  return isWorkspaceAppName(name) ? DESKTOP_WORKSPACE_APPS[name] : null;
}

export async function loadTheFirstApp(): Promise<void> {
  const app = firstApp();
  if (app) await loadAppAhead(app);
}

/** Returns what to draw if somebody is signed in. The Login Screen needs none of this code. */
export function signedInHandlers(parts: BootHandlersParts): SignedInHandlers {
  const { siteAddress, bridge, windowRoot, screens, site, computer, shellRail, localMemory } = parts;
  const { signOut, reload } = parts;
  const { http, tokens } = site;

  const platformFor = ({ siteUrl }: StartUpData) =>
    createDesktopPlatform({
      ...computer,
      siteAddress,
      publicSiteAddress: siteUrl,
      files: bridge.files,
      window: bridge.window,
      fileUpload: site.fileUploadFor(siteUrl),
    });

  function shell(startUp: StartUpData): void {
    // If the site refused this build during the start, no work is started.
    if (screens.updateRequired()) return;
    followSiteTime(bridge.computer);
    if (firstApp()?.waitsForChatConfig) pageServices.chatBackground.readConfigAhead();
    const mounted = mountDesktopShell(windowRoot.root, {
      siteAddress,
      startUp,
      http,
      keptViewsFor: site.keptViewsFor,
      connectivity: site.connectivity,
      signOut,
      signOutHasBegun: tokens.signOutHasBegun,
      platform: platformFor(startUp),
      updates: bridge.updates,
      taskbar: bridge.taskbar,
      titleBarMenus: bridge.titleBarMenus,
      shellRail,
      companions: computer.companions(),
      followTheRouter: parts.chat.followTheRouter,
      reload,
    });
    screens.shellMounted(mounted);
    openBoldFontEarly();
  }

  return {
    async 'verify-email'() {
      const [{ VerifyEmailScreen }, { checkEmailVerifyCode, resendVerificationEmail }] = await Promise.all([
        import('@velmora/shell/screens/verify-email-screen'),
        import('@velmora/core/verification/verification-requests'),
      ]);
      windowRoot.draw(
        <VerifyEmailScreen
          checkCode={(code) => checkEmailVerifyCode(http, code)}
          resendEmail={() => resendVerificationEmail(http)}
          onVerified={reload}
          onRetry={reload}
          onSignOut={() => void parts.askAndSignOut()}
        />,
      );
    },

    async 'choose-a-project'(startUp) {
      const { ChooseAProjectScreen } = await import('@velmora/shell/screens/choose-a-project-screen');
      windowRoot.draw(
        <WorkspaceProviders http={http} platform={platformFor(startUp)}>
          <ChooseAProjectScreen
            onEntered={reload}
            onSkip={() => {
              rememberChooseAProjectSkip(localMemory, startUp.currentUser.id);
              shell(startUp);
            }}
            onSignOut={() => void signOut()}
          />
        </WorkspaceProviders>,
      );
    },

    shell,
  };
}
