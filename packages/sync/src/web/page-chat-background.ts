/*
 * Wires the Chat Background to the page's configured parts and to its stores on the device. Most
 * entries are functions that look up the parts when they are called, so a value is not fixed while
 * this object is built. The two local stores come through dynamic imports, which keeps their
 * modules out of the first load.
 */
import { chatBackgroundSources } from '@velmora/core/conversation/chat-config-loader';
import { createOwnerCopyStore } from '@velmora/core/web/owner-copy-store';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import { builtOverParts } from './built-over-parts';
import { createChatBackground, NO_PAGE_SYNC } from './chat-background';
import { pageParts } from './configured-page';

const pushOf = builtOverParts((parts) => parts.push?.() ?? null);

const configSourcesOf = builtOverParts(({ http, tokens }) =>
  chatBackgroundSources({
    http,
    tokens,
    connectivity: createWebConnectivity(),
    copy: createOwnerCopyStore('chat-config'),
  }),
);

/** The page's one Chat Background. Each heavy part is loaded when it is first needed. */
export const pageChatBackground = createChatBackground({
  signIn: {
    start: () => pageParts().tokens.start(),
    signOutHasBegun: () => pageParts().tokens.signOutHasBegun(),
  },
  // For a client without push, `pushOf` gives null and the call does nothing.
  keepPushOnEachSignIn: () => pushOf(pageParts())?.registerOnEachSignIn(pageParts().tokens),
  registerPushNow: () => pushOf(pageParts())?.registerNow(),
  loadConfig: async (init) => configSourcesOf(pageParts()).configLoader.load(init),
  localChatStore: async () => (await import('./page-local-chat-store')).pageLocalChatStore,
  // A client may leave out `documentStore`, and then `NO_PAGE_SYNC` stands in for it.
  documentStore: () => pageParts().documentStore?.() ?? NO_PAGE_SYNC,
  workspaceStore: async () => (await import('./page-local-workspace-store')).pageLocalWorkspaceStore,
  // Messages are not alerted yet.
  startAlerts: async () => {},
});

export const startChatBackground = pageChatBackground.start;
