/*
 * Maps each outcome of the start to a function that draws the matching screen. Some screens are
 * drawn directly through `windowRoot` or `screens`, while the login screen is imported when it is
 * needed. The outcomes `verify-email`, `choose-a-project` and `shell` go through `signedIn`, which
 * imports their module and builds its handlers from the same `parts`.
 */
import { fallbackUpdateRequiredAnswer } from '@velmora/core/http/update-required';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import { NeedsConnectionScreen } from '@velmora/shell/screens/needs-connection-screen';
import type { SignOutOutcome } from '@velmora/shell/services/services';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { DesktopChat } from '../chat/desktop-chat';
import type { ComputerParts } from '../computer-parts/create-computer-parts';
import type { ShellRail } from '../title-bar/shell-rail';
import type { WindowRoot } from '../title-bar/window-root';
import type { DesktopBootHandlers } from './boot-desktop';
import { downloadPageOf } from './client-name';
import type { DeviceClearing } from './device-clearing';
import type { RefusalScreens } from './refusal-screens';
import type { SiteRequests } from './start-site-requests';

/**
 * The whole object is handed on to the login screen and to the signed-in handlers, so a member
 * that is not read in this module can't be dropped without looking at those two.
 */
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
  /** For a screen that does not ask about unsaved work by itself. */
  askAndSignOut(): Promise<void>;
  goTo(address: string): void;
  reload(): void;
}

/** Returns what to draw for each outcome of the start. */
export function desktopBootHandlers(parts: BootHandlersParts): DesktopBootHandlers {
  const { siteAddress, windowRoot, screens, site, reload } = parts;

  /** This code is already being loaded, because the start requested it while it waited for the site. */
  const signedIn = async () => (await import('./signed-in-handlers')).signedInHandlers(parts);

  return {
    async login() {
      const { drawLoginScreen } = await import('../sign-in/draw-login-screen');
      drawLoginScreen(parts);
    },

    'needs-connection'() {
      windowRoot.draw(<NeedsConnectionScreen onRetry={reload} />);
      // The retry button and a returning connection lead to the same `reload`, so the person need
      // not press anything. A report of being offline is ignored.
      site.connectivity.subscribe((online) => online && reload());
    },

    'verify-email': async () => (await signedIn())['verify-email'](),

    'verify-phone': () => screens.showVerifyPhone(),

    'update-required': () =>
      screens.showUpdateRequired(
        screens.updateRequired() ?? fallbackUpdateRequiredAnswer(downloadPageOf(siteAddress)),
      ),

    'choose-a-project': async (startUp) => (await signedIn())['choose-a-project'](startUp),

    // If the import fails, the returned promise rejects, and the caller has to handle that.
    shell: async (startUp) => (await signedIn()).shell(startUp),
  };
}
