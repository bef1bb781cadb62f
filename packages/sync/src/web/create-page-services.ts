import type { ClientConfig } from '@velmora/core/conversation/chat-config';
import { chatBackgroundSources } from '@velmora/core/conversation/chat-config-loader';
import type { OwnerCopy } from '@velmora/core/web/owner-copy/owner-copy';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { WaitingQuestions, WaitingQuestionsState } from '../ai-agent/waiting-questions';
import type { DocumentStoreOverWorkspace } from '../document/local-document-store';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import type { DeviceTroublesStore } from '../local-workspace-store/device-troubles';
import type { LocalWorkspaceStore } from '../local-workspace-store/local-workspace-store';
import { builtOverParts } from './built-over-parts';
import { type ChatBackground, createChatBackground, NO_PAGE_SYNC } from './chat-background';
import type { PageParts } from './page-parts';

/**
 * The objects of which a page has exactly one. Apps get this record and never import the objects themselves, so that
 * each test can provide its own.
 */
export interface PageServices {
  chatBackground: ChatBackground;
  /**
   * The three stores include the sync client, so they are loaded at their first use. Loading a store does not open
   * it.
   */
  workspaceStore(): Promise<LocalWorkspaceStore>;
  localChatStore(): Promise<LocalChatReader>;
  documentStore(): Promise<DocumentStoreOverWorkspace>;
  deviceTroubles: DeviceTroublesStore;
  /** What the agent waits for, in all AI conversations of the person. */
  waitingQuestions: WaitingQuestions;
  notificationPermission: StoreApi<NotificationPermissionState>;
  bringToFront(): void;
  /** Opens an address of the program, for example when the person clicks an alert. */
  openAddress(address: string): void;
  /** Whether this window is the one that shows alerts. */
  alertsHere(): boolean;
  signOutHasBegun(): boolean;
}

export interface PageServicesParts extends Pick<
  PageServices,
  'workspaceStore' | 'localChatStore' | 'deviceTroubles' | 'notificationPermission' | 'alertsHere'
> {
  /** Called at each use, because the client only sets the parts after this module has loaded. */
  pageParts(): PageParts;
  configCopy: OwnerCopy<ClientConfig>;
}

export function createPageServices(parts: PageServicesParts): PageServices {
  const { pageParts, workspaceStore, localChatStore, deviceTroubles, notificationPermission, alertsHere } =
    parts;
  const waitingQuestions = createStore<WaitingQuestionsState>(() => ({
    questions: [],
    answers: {},
    wanted: null,
  }));
  const signOutHasBegun = () => pageParts().tokens.signOutHasBegun();
  const pushOf = builtOverParts(({ push }) => push?.() ?? null);
  const configSourcesOf = builtOverParts(({ http, tokens }) =>
    chatBackgroundSources({ http, tokens, connectivity: createWebConnectivity(), copy: parts.configCopy }),
  );

  const chatBackground = createChatBackground({
    signIn: { start: () => pageParts().tokens.start(), signOutHasBegun },
    keepPushOnEachSignIn: () => pushOf(pageParts())?.registerOnEachSignIn(pageParts().tokens),
    registerPushNow: () => pushOf(pageParts())?.registerNow(),
    loadConfig: async (init) => configSourcesOf(pageParts()).configLoader.load(init),
    localChatStore,
    documentStore: () => pageParts().documentStore?.() ?? NO_PAGE_SYNC,
    workspaceStore,
    async startAlerts(config) {
      const { startPageMessageAlerts, followWaitingQuestions } =
        await import('./alerts/start-page-message-alerts');
      const reader = await localChatStore();
      followWaitingQuestions(reader, config.currentUserId ?? '', waitingQuestions);
      await startPageMessageAlerts({
        config,
        knownAgents: chatBackground.knownAgents,
        reader,
        page: pageParts(),
        notificationPermission,
        alertsHere,
      });
      pageParts().messagesWatched?.();
    },
  });

  return {
    chatBackground,
    workspaceStore,
    localChatStore,
    async documentStore() {
      const { documentStore } = pageParts();
      if (!documentStore) throw new Error('This client offers no documents.');
      return documentStore();
    },
    deviceTroubles,
    waitingQuestions,
    notificationPermission,
    bringToFront: () => pageParts().bringToFront(),
    openAddress: (address) => pageParts().openAddress(address),
    alertsHere,
    signOutHasBegun,
  };
}
