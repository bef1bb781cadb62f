import type { PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createInstalledLinkOpening } from '@velmora/core/web/platform/installed-link-opening';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { lateResults } from '@velmora/core/workspace/late-result';
import { CODING_NAVIGATION_APP } from '@velmora/core/workspace/navigation-apps';
import { createQuickStart } from '@velmora/core/workspace/quick-start';
import { isWorkspaceAppName, WORKSPACE_APP_NAMES } from '@velmora/core/workspace/workspace-apps';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
// The shell loads this module when it renders. The import here loads it earlier, before a test presses a key.
import '@velmora/shell/frame/late-part/page-input-support';
import { createGuardedNavigate } from '@velmora/shell/frame/leave-question/guarded-navigate';
import { createShellRouter } from '@velmora/shell/frame/create-shell-router';
import {
  createShellServices,
  type ShellServicesOptions,
} from '@velmora/shell/services/create-shell-services';
import type { WorkspacePage } from '@velmora/shell/services/services';
import { ShellServicesContext } from '@velmora/shell/services/shell-services-context';
import { WorkspaceProviders } from '@velmora/shell/services/workspace-providers';
import { rowBodyCacheOver } from '@velmora/sync/custom-table/row-body-cache-over';
import { tableChangeMarkSourceOver } from '@velmora/sync/custom-table/watch-table-change-mark';
import { isValidElement, type ComponentType, type ReactElement } from 'react';
import { RouterProvider } from 'react-router/dom';
import { onTestFinished } from 'vitest';
import { render } from 'vitest-browser-react';
import { page as screen } from 'vitest/browser';
import { openDevice, type OpenDeviceOptions } from '../site/open-device';
import { watchConsoleErrors } from '../watch-console-errors';
import { appEntriesOf, type TestApps } from './shell-parts';
import { createTestPlatform } from './test-platform';

export interface OpenAppOptions extends OpenDeviceOptions {
  /** An app's entry, or any component or element. It is drawn as the app that `at` names. */
  app: ComponentType | ReactElement;
  /** The address on which the page loads. */
  at?: string;
  /** Further apps, for a test that moves between them. */
  apps?: TestApps;
  platform?: PlatformInterfaces;
  services?: Partial<ShellServicesOptions>;
  page?: Partial<WorkspacePage>;
  /** What the device remembers from earlier visits. */
  memory?: Record<string, string>;
}

/**
 * Draws an app in the real shell, signed in on a practice site of the test's own, with the real socket and a
 * database in memory that syncs. The test fails on an unknown request, a handler's fault or a console error.
 */
export async function openApp(options: OpenAppOptions) {
  const { app, at = '/document' } = options;
  const name = new URL(at, location.href).pathname.split('/')[1];
  if (!isWorkspaceAppName(name)) throw new Error(`${at} is not the address of an app.`);

  const { expectError } = watchConsoleErrors();
  const device = await openDevice({
    ...options,
    pageParts: { openAddress: (address) => void move(address), ...options.pageParts },
  });
  const { site, http, startUp, store, pageServices } = device;
  history.pushState(null, '', at);
  rememberForThisTest(options.memory ?? {});

  const services = createShellServices(startUp, {
    http,
    connectivity: createWebConnectivity(),
    buildSocket: device.socket.ready,
    async startChatBackground() {
      await pageServices.chatBackground.startUntilItWorks();
    },
    tableChangeMarks: tableChangeMarkSourceOver(store),
    rowBodyCache: rowBodyCacheOver(store),
    signOut: async () => 'signed-out',
    signOutHasBegun: pageServices.signOutHasBegun,
    reload() {},
    ...options.services,
  });
  const router = createShellRouter(
    {
      pageData: startUp,
      appTitle: 'Velmora',
      bootPath: location.pathname,
      openPageId: null,
      quickStart: createQuickStart(),
      ...options.page,
    },
    { apps: appEntriesOf({ ...options.apps, [name]: isValidElement(app) ? () => app : app }) },
    { railToggle: 'title-bar', railAppsAfter: [CODING_NAVIGATION_APP] },
  );

  const standard = createTestPlatform(site.address);
  const move = createGuardedNavigate(
    router,
    options.platform?.askToConfirm ?? standard.platform.askToConfirm!,
  );
  lateResults.handler = { showToast: services.workspace.toast.show, openAddress: move };
  const openedOutside: string[] = [];
  const linkOpening = createInstalledLinkOpening({
    siteAddresses: () => [site.address],
    offered: () => WORKSPACE_APP_NAMES,
    navigate: move,
    openElsewhere: (address) => void openedOutside.push(address),
    schemes: [],
    openScheme() {},
  });
  const platform = { ...standard.platform, linkOpening, ...options.platform };

  const drawn = await render(
    <PageServicesContext value={pageServices}>
      <ShellServicesContext value={services}>
        <WorkspaceProviders http={http} platform={platform}>
          <div className="h-screen">
            <RouterProvider router={router} useTransitions={false} />
          </div>
        </WorkspaceProviders>
      </ShellServicesContext>
    </PageServicesContext>,
  );
  onTestFinished(async () => {
    await drawn.unmount();
    router.dispose();
    // Forgets what the page's stores could not save, so that it does not affect the next test.
    pageUnsavedWork.forgetUnsent();
  });

  return {
    ...device,
    ...standard.recorded,
    /** Finds elements on the whole page, dialogs and menus included. */
    screen,
    router,
    services,
    platform,
    /** The links that went to the computer's browser. */
    openedOutside,
    path: () => location.pathname,
    expectError,
  };
}

/** Local storage is shared by every test file that runs in the same browser context. */
function rememberForThisTest(memory: Record<string, string>): void {
  localStorage.clear();
  for (const [key, value] of Object.entries(memory)) localStorage.setItem(key, value);
  onTestFinished(() => localStorage.clear());
}
