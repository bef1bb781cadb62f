/*
 * Wires the stores and services of the shell together from the start-up data and the parts of the
 * client. The result has two levels: workspace holds narrow services such as show, start and
 * finish, while the top level also exposes the stores behind them. Both levels share the same
 * socket holder and the same stores, so a toast shown through workspace lands in the store
 * returned as toasts.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { createSocketHolder, type BuildSocket } from '@velmora/core/web/collab/socket-holder';
import { createWorkspaceSocket } from '@velmora/core/web/collab/workspace-socket';
import { createNotificationRequests } from '@velmora/core/web/notification/notification-requests';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';
import { createNotificationsStore } from '@velmora/hooks/notification/notifications-store';
import { createLoadingBarStore } from '../frame/loading-bar/loading-bar-store';
import { createSignOutAction } from '../frame/sign-out/sign-out-action';
import { createToastStore } from '../frame/toast/toast-store';
import { createRailLayoutStore, type RailEnvironment } from '../rail/rail-layout';
import { browserRailEnvironment } from '../rail/rail-layout-environment';
import { railInsetOf } from './rail-inset';
import type { ClientWork, ShellServices, SignOutOutcome, ToastService, WorkspaceServices } from './services';

/** The parts that a client passes to its shell. */
export interface ShellServicesOptions
  extends ClientWork, Pick<WorkspaceServices, 'tableChangeMarks' | 'rowBodyCache' | 'keptViews'> {
  http: HttpClient;
  signOut(): Promise<SignOutOutcome>;
  /**
   * This and buildSocket fall back to the browser's own versions. Tests pass replacements.
   */
  railEnvironment?: RailEnvironment;
  buildSocket?: BuildSocket;
}

/** Creates the stores and services that the shell and its apps use. Sends no request yet. */
export function createShellServices(
  pageData: Pick<StartUpData, 'broadcast' | 'features'>,
  options: ShellServicesOptions,
): ShellServices {
  // The parts named here are taken out of the options, so that the rest, clientWork, can be spread
  // into the result without them. The connectivity stays in clientWork and therefore appears both
  // at the top level and in workspace.
  const {
    http,
    signOut,
    railEnvironment = browserRailEnvironment,
    buildSocket = createWorkspaceSocket,
    tableChangeMarks,
    rowBodyCache,
    keptViews,
    ...clientWork
  } = options;

  const railLayout = createRailLayoutStore(railEnvironment);
  const toasts = createToastStore();
  const loadingBar = createLoadingBarStore();
  // Gives apps only the means to show a toast, without the store. The sign-out action gets the
  // same object.
  const toast: ToastService = { show: (message) => toasts.getState().show(message) };
  // Only stores the builder. It is first called when someone needs the socket, so creating the
  // services opens no connection.
  const socket = createSocketHolder(pageData.broadcast, http, buildSocket);

  return {
    ...clientWork,
    workspace: {
      railInset: railInsetOf(railLayout),
      socket,
      tableChangeMarks,
      rowBodyCache,
      keptViews,
      connectivity: clientWork.connectivity,
      toast,
      loading: {
        // The state is fetched at each call, so these functions can be passed around without
        // holding on to an old one.
        start: () => loadingBar.getState().start(),
        finish: () => loadingBar.getState().finish(),
      },
      features: pageData.features,
    },
    railLayout,
    toasts,
    loadingBar,
    notifications: createNotificationsStore(createNotificationRequests(http)),
    http,
    logOut: createSignOutAction({ signOut, toast }),
    socket,
  };
}
