import type { ClientConfig } from '@velmora/core/conversation/chat-config';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { systemTimers } from '@velmora/core/time/timers';
import { createSocketHolder } from '@velmora/core/web/collab/socket-holder';
import { createWorkspaceSocket } from '@velmora/core/web/collab/workspace-socket';
import { browserNotificationEnvironment } from '@velmora/core/web/notification/notification-environment';
import { createNotificationPermissionStore } from '@velmora/core/web/notification/notification-permission-store';
import { ownerCopyOver, type OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { startUpDataEndpoint } from '@velmora/core/web/start-up/start-up-data';
import { createLocalDocumentStore } from '@velmora/sync/document/local-document-store';
import { createLocalChatStore } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createLocalWorkspaceStore } from '@velmora/sync/local-workspace-store/create-local-workspace-store';
import { createDeviceTroubles } from '@velmora/sync/local-workspace-store/device-troubles';
import { syncTokenEndpoint } from '@velmora/sync/local-workspace-store/sync-token';
import { createPageServices } from '@velmora/sync/web/create-page-services';
import type { PageParts } from '@velmora/sync/web/page-parts';
import { onTestFinished } from 'vitest';
import type { PracticeSiteOptions } from '../../../../practice-site/src/practice-site';
import { buildMemoryDatabase } from '../local-store';
import { startRemoteSite, type RemoteSite } from './remote-site';
import { signInOn } from './site-client';

const SHORTEST_TIME_LIMIT_MS = 1_000;

export interface OpenDeviceOptions {
  /** The person who is signed in. */
  as?: string;
  /** The features whose example rows the site begins with. People and projects are always there. */
  seed?: PracticeSiteOptions['seeds'];
  /** Further rows, by table. */
  data?: PracticeSiteOptions['data'];
  /** Lets the site answer with only what the real one always sends. */
  leavesOut?: PracticeSiteOptions['leavesOut'];
  /** The site of an earlier call, for a second person on it. */
  site?: RemoteSite;
  /** Runs before the device asks the site for anything. */
  prepare?(site: RemoteSite): unknown;
  pageParts?: Partial<PageParts>;
}

export type Device = Awaited<ReturnType<typeof openDevice>>;

/**
 * One person's program without its screens, for a test in Chromium: the real HTTP client, socket and page services
 * over a database in memory. Nothing syncs before `connect`. Everything ends with the test.
 */
export async function openDevice(options: OpenDeviceOptions = {}) {
  const { as = 'lin', seed, data, leavesOut } = options;
  const site = options.site ?? (await startRemoteSite({ seeds: seed, data, leavesOut }));
  await options.prepare?.(site);
  // Otherwise, the page would take the prepared rows for new changes, and read them again.
  if (!options.site) await site.services.customData.dateChangesBack();

  let hasEnded = false;
  const never = new Promise<never>(() => {});
  const send: typeof fetch = async (...request) => {
    if (!navigator.onLine) throw new TypeError('Failed to fetch');
    const response = hasEnded ? null : fetch(...request);
    await response?.catch(() => {});
    // A request that is still under way when the test ends never settles, so that it cannot log during the next test.
    return response && !hasEnded ? withOpenEnd(await response) : never;
  };
  /** For the same reason, a reply that is still streamed when the test ends does not break off. */
  function withOpenEnd(response: Response): Response {
    if (!response.headers.get('Content-Type')?.startsWith('text/event-stream')) return response;
    const reader = response.body!.getReader();
    const body = new ReadableStream<Uint8Array>({
      async pull(stream) {
        const piece = await reader
          .read()
          .catch((error: unknown) => (hasEnded ? never : Promise.reject(error)));
        if (piece.done) stream.close();
        else stream.enqueue(piece.value);
      },
      cancel: (reason) => reader.cancel(reason),
    });
    return new Response(body, response);
  }
  const { tokens, http: client } = await signInOn(site, as, send);
  // The site answers, however busy the computer is. So a request never reaches its time limit, neither by `passTime` nor
  // after the test. The pauses between two tries are short in tests, and do end.
  const after: HttpClient['timers']['after'] = (ms, work) =>
    ms < SHORTEST_TIME_LIMIT_MS ? systemTimers.after(ms, work) : () => {};
  const http: HttpClient = { ...client, timers: { after } };
  const startUp = await call(http, startUpDataEndpoint);

  const deviceTroubles = createDeviceTroubles();
  const store = createLocalWorkspaceStore({
    troubles: deviceTroubles,
    build: buildMemoryDatabase,
    // Closing the database waits for its token request, so this one must settle even after the test.
    request: (...request) => (navigator.onLine ? fetch(...request) : send(...request)),
    tokens: () => tokens,
    tokenEndpoint: () => syncTokenEndpoint(site.address),
  });
  const localChatStore = createLocalChatStore({ workspaceStore: store });
  const documentStore = createLocalDocumentStore({ workspaceStore: store });
  const pageParts: PageParts = {
    tokens,
    http,
    siteAddress: site.address,
    siteOrigin: site.address,
    fetch: send,
    documentStore: () => documentStore,
    openAddress() {},
    bringToFront() {},
    ...options.pageParts,
  };
  const pageServices = createPageServices({
    pageParts: () => pageParts,
    configCopy: memoryCopy<ClientConfig>(),
    workspaceStore: async () => store,
    localChatStore: async () => localChatStore,
    deviceTroubles,
    notificationPermission: createNotificationPermissionStore(browserNotificationEnvironment()),
    alertsHere: () => pageParts.alertsHere?.() ?? true,
  });
  const socket = createSocketHolder(startUp.broadcast, http, createWorkspaceSocket);

  // `setOnline` does not break real connections, so the database is disconnected here.
  const stopFollowing = createWebConnectivity().subscribe((online) => {
    void (online ? store.renewAccess() : store.powerSync()?.disconnect());
  });

  onTestFinished(async () => {
    tokens.beginSignOut();
    stopFollowing();
    socket.close();
    hasEnded = true;
    await store.powerSync()?.close();
  });

  return {
    site,
    tokens,
    http,
    startUp,
    socket,
    pageServices,
    store,
    localChatStore,
    documentStore,
    /** Starts the chat as the shell does, and returns its config once the first sync is complete. */
    async connect() {
      const config = await pageServices.chatBackground.start();
      if (!config) throw new Error('The chat did not start.');
      await pageServices.chatBackground.connect();
      await (await store.openLocal()).waitForFirstSync();
      return config;
    },
  };
}

function memoryCopy<Value>(): OwnerCopy<Value> {
  let kept: unknown;
  return ownerCopyOver<Value>({
    name: crypto.randomUUID(),
    read: async () => kept,
    beginPut: () => async () => async (stored) => void (kept = stored),
    delete: async () => void (kept = undefined),
  });
}
