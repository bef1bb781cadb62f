/*
 * Draws the shell with its own router, services and providers, but with connectivity, a socket and
 * an HTTP client that the test drives by hand. `openShell` makes those three first, then the
 * services that use them, then the router, and renders last. What the test steers comes back in
 * the result: it answers the entries of `asked`, calls `live.notify` and switches `setOnline`. No
 * state is kept at module level here, so each call starts with its own.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import type { AskToConfirm } from '@velmora/core/platform/platform-interfaces';
import { systemTimers } from '@velmora/core/time/timers';
import type { AnyEventHandler, CollabSocket, PrivateChannel } from '@velmora/core/web/collab/collab-socket';
import { createQuickStart } from '@velmora/core/workspace/quick-start';
import { createShellRouter } from '@velmora/shell/frame/create-shell-router';
import type { ShellOptions } from '@velmora/shell/frame/shell-options';
import {
  createShellServices,
  type ShellServicesOptions,
} from '@velmora/shell/services/create-shell-services';
import type { WorkspacePage } from '@velmora/shell/services/services';
import { ShellServicesContext } from '@velmora/shell/services/shell-services-context';
import { WorkspaceProviders } from '@velmora/shell/services/workspace-providers';
import { RouterProvider } from 'react-router/dom';
import { onTestFinished } from 'vitest';
import { render } from 'vitest-browser-react';
import { createHandConnectivity } from '../hand-connectivity';
import { startUpData } from '../start-up-data';
import { appEntriesOf, type TestApps } from './shell-parts';
import type { AskedBox } from './test-platform';

export interface OpenShellOptions {
  /** The address on which the page loads. */
  at: string;
  apps: TestApps;
  services?: Partial<ShellServicesOptions>;
  shell?: ShellOptions;
  page?: Partial<WorkspacePage>;
  /** Replaces the yes/no dialogs that the test otherwise answers by hand. */
  askToConfirm?: AskToConfirm;
}

/**
 * For tests of the shell itself. There is no site: the test answers the yes/no dialogs, and reports new notifications.
 * Tests of an app use `openApp`.
 */
export async function openShell(options: OpenShellOptions) {
  const { at, apps, services: replacedServices, shell, page } = options;
  // Comes before the router is made, so that the shell starts at the address the test asked for.
  history.pushState(null, '', at);

  const asked: AskedBox[] = [];
  const connectivity = createHandConnectivity();
  const live = createLiveSocketByHand();
  // One value goes to both the services and the router, so data given in `page` reaches the
  // services too.
  const pageData = page?.pageData ?? startUpData();
  const http = emptySite();
  // The test's replacements are spread last and win. After `connectivity` or `buildSocket` is
  // replaced, `setOnline` or `live` no longer steers these services.
  const services = createShellServices(pageData, {
    http,
    connectivity,
    buildSocket: async () => live.socket,
    signOut: async () => 'signed-out',
    reload: () => {},
    ...replacedServices,
  });
  const router = createShellRouter(
    {
      pageData,
      appTitle: 'Velmora',
      bootPath: at,
      openPageId: null,
      quickStart: createQuickStart(),
      ...page,
    },
    { apps: appEntriesOf(apps) },
    shell,
  );

  const screen = await render(
    <ShellServicesContext value={services}>
      <WorkspaceProviders
        http={http}
        platform={{
          askToConfirm: options.askToConfirm ?? {
            // The box is in `asked` as soon as the question is put, and the asking code waits
            // until the test calls its `answer`.
            ask: (question) => new Promise((answer) => void asked.push({ question, answer })),
          },
          linkOpening: { open: async () => true },
          sitePages: {
            // The path needs its own leading slash, because it is joined without one.
            address: (path) => `https://site.example${path}`,
            origin: () => 'https://site.example',
          },
        }}
      >
        <div className="h-[640px]">
          <RouterProvider router={router} useTransitions={false} />
        </div>
      </WorkspaceProviders>
    </ShellServicesContext>,
  );
  onTestFinished(async () => {
    // Unmounting first means that no component still uses the router when it is disposed.
    await screen.unmount();
    router.dispose();
  });

  return {
    screen,
    router,
    services,
    /** The yes/no dialogs that were shown so far. */
    asked,
    setOnline: connectivity.set,
    live,
    path: () => window.location.pathname,
  };
}

/** A live connection over which the test reports new notifications with `notify`. */
function createLiveSocketByHand() {
  // A name is entered at its first join, even without a handler, so `joined` also lists channels
  // that nobody listens to.
  const handlers = new Map<string, Set<AnyEventHandler>>();

  // Two joins of one name give two channel objects over the same set of handlers. After `leave`, a
  // new join starts an empty set, and a channel object kept from before still adds to the old one,
  // which `notify` does not read.
  const join = (name: string): PrivateChannel => {
    const channelHandlers = handlers.get(name) ?? new Set();
    handlers.set(name, channelHandlers);
    const channel: PrivateChannel = {
      listen: () => channel,
      stopListening: () => channel,
      listenToAll(handler) {
        channelHandlers.add(handler);
        return channel;
      },
      stopListeningToAll: () => channel,
    };
    return channel;
  };
  const socket: CollabSocket = {
    join,
    joinPresence() {
      throw new Error('The socket of this test has no presence channels.');
    },
    leave: (name) => void handlers.delete(name),
    socketId: () => '1.1',
    disconnect() {},
    resume() {},
  };
  return {
    socket,
    joined: () => [...handlers.keys()],
    // Runs the handlers before it returns. A channel that nobody has joined is passed over without
    // an error, so wait for its name in `joined` first.
    notify(channel: string) {
      for (const handler of handlers.get(channel) ?? []) handler({}, 'news');
    },
  };
}

/** Returns an empty list of notifications, and fails for any other request. */
function emptySite(): HttpClient {
  // The path has to match exactly, so the same path with a query is refused as well. As the
  // function is async, the error reaches the caller as a rejected request.
  const send = async (path: string) => {
    if (path === '/notification/api/notifications') return Response.json({ data: [], unread: 0 });
    throw new Error(`The test's site has no ${path}.`);
  };
  return { send, json: async (path) => (await send(path)).json(), timers: systemTimers };
}
