import type { HttpClient } from '@velmora/core/http/http-client';
import type { TokenSource } from '@velmora/core/sign-in/token-source';
import { lateResults } from '@velmora/core/workspace/late-result';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';
import { whenIdle } from '@velmora/core/web/when-idle';
import { CODING_NAVIGATION_APP } from '@velmora/core/workspace/navigation-apps';
import { createQuickStart } from '@velmora/core/workspace/quick-start';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { loadAppAhead } from '@velmora/shell/frame/app-host/lazy-app-of';
import { createGuardedNavigate } from '@velmora/shell/frame/leave-question/guarded-navigate';
import { createShellRouter } from '@velmora/shell/frame/create-shell-router';
import { createShellServices } from '@velmora/shell/services/create-shell-services';
import type { ShellServices, SignOutOutcome } from '@velmora/shell/services/services';
import { ShellServicesContext } from '@velmora/shell/services/shell-services-context';
import { WorkspaceProviders } from '@velmora/shell/services/workspace-providers';
import type { PageKeptHttp } from '@velmora/sync/web/page-kept-http';
import { pageRowBodyCache } from '@velmora/sync/web/page-row-body-cache';
import { pageServices } from '@velmora/sync/web/page-services';
import { pageTableChangeMarks } from '@velmora/sync/web/page-table-change-marks';
import { RouterProvider } from 'react-router/dom';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { MountedShell } from '../boot/refusal-screens';
import type { DesktopChat } from '../chat/desktop-chat';
import type { DesktopPlatform } from '../chat/desktop-platform';
import { keepTaskbarCount } from '../chat/keep-taskbar-count';
import type { Companion } from '../computer-parts/companion';
import { forgetKeptPicture, tellPictureAddresses } from '../kept-pictures/kept-pictures';
import { followPageMenuActions, signOutRequestsOf } from '../title-bar/follow-page-menu-actions';
import type { ShellRail } from '../title-bar/shell-rail';
import type { PlainRoot } from '../title-bar/window-root';
import { DESKTOP_WORKSPACE_APPS } from './desktop-apps';
import { createDesktopLinkOpening } from './desktop-link-opening';
import { offerTheReadyUpdate } from './offer-the-ready-update';

export interface DesktopShellParts {
  siteAddress: string;
  startUp: StartUpData;
  http: HttpClient;
  keptViewsFor: PageKeptHttp['keptViewsFor'];
  connectivity: NonNullable<ShellServices['connectivity']>;
  signOut(): Promise<SignOutOutcome>;
  signOutHasBegun: TokenSource['signOutHasBegun'];
  platform: DesktopPlatform;
  updates: VelmoraDesktop['updates'];
  taskbar: VelmoraDesktop['taskbar'];
  titleBarMenus: VelmoraDesktop['titleBarMenus'];
  shellRail: StoreApi<ShellRail>;
  companions: readonly Companion[];
  followTheRouter: DesktopChat['followTheRouter'];
  reload(): void;
}

/** The second half of every window title. */
const APP_TITLE = 'Velmora';

/** Draws the Workspace Shell. */
export function mountDesktopShell(root: PlainRoot, parts: DesktopShellParts): MountedShell {
  const { siteAddress, startUp, http, platform, updates, titleBarMenus, shellRail } = parts;
  const services = createShellServices(startUp, {
    http,
    async startChatBackground() {
      const { tellOfDeviceTroubles } = await import('./tell-of-device-troubles');
      tellOfDeviceTroubles(pageServices.deviceTroubles, services.toasts);
      const config = await pageServices.chatBackground.startUntilItWorks();
      if (config) await keepTaskbarCount(pageServices, config, parts.taskbar);
    },
    onGrayBlock: forgetKeptPicture,
    connectivity: parts.connectivity,
    tableChangeMarks: pageTableChangeMarks,
    rowBodyCache: pageRowBodyCache,
    keptViews: parts.keptViewsFor(startUp.currentUser),
    signOut: parts.signOut,
    signOutHasBegun: parts.signOutHasBegun,
    reload: parts.reload,
  });
  const stopOffering = offerTheReadyUpdate(updates, services.toasts);

  const router = createShellRouter(
    {
      pageData: startUp,
      appTitle: APP_TITLE,
      bootPath: location.pathname,
      openPageId: null,
      quickStart: createQuickStart(),
    },
    { apps: DESKTOP_WORKSPACE_APPS },
    {
      railToggle: 'title-bar',
      signOutRequests: signOutRequestsOf(titleBarMenus),
      railAppsAfter: [CODING_NAVIGATION_APP],
    },
  );
  const move = createGuardedNavigate(router, platform.askToConfirm);
  lateResults.handler = { showToast: services.workspace.toast.show, openAddress: move };
  parts.followTheRouter(move);
  const linkOpening = createDesktopLinkOpening({
    siteAddress,
    publicSiteAddress: startUp.siteUrl,
    navigate: move,
    openWindow: (address) => window.open(address, '_blank', 'noopener'),
  });

  root.render(
    <PageServicesContext value={pageServices}>
      <ShellServicesContext value={services}>
        <WorkspaceProviders http={http} platform={{ ...platform, linkOpening }}>
          <RouterProvider router={router} useTransitions={false} />
        </WorkspaceProviders>
      </ShellServicesContext>
    </PageServicesContext>,
  );
  tellPictureAddresses(startUp.pictureAddresses);
  shellRail.getState().show(services.railLayout);

  // The File Menu opens a new conversation or document from any app, and the person types at once.
  whenIdle(() => {
    void loadAppAhead(DESKTOP_WORKSPACE_APPS['ai-agent']);
    void loadAppAhead(DESKTOP_WORKSPACE_APPS.document);
    void import('@velmora/app-document/frame/load-page-editor')
      .then(({ loadPageEditor }) => loadPageEditor())
      .catch(() => {});
  });

  const stops = [
    stopOffering,
    followPageMenuActions(titleBarMenus, move, () => router.state.location.pathname),
    ...parts.companions.map((companion) => companion({ socket: services.socket, http, startUp })),
  ];
  return {
    toasts: services.toasts,
    stop() {
      for (const stop of stops) stop();
      services.socket.close();
    },
  };
}
