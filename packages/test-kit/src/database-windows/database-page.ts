import type { TokenSource } from '@velmora/core/sign-in/token-source';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createHttpClient } from '@velmora/core/http/http-client';
import { readConversations } from '@velmora/sync/conversation/conversation-reads';
import { chatMessagesFor, createMessageHistory } from '@velmora/sync/conversation/message-history';
import { subscribeConversationMessages } from '@velmora/sync/conversation/message-reads';
import { streamSyncedAt } from '@velmora/sync/local-workspace-store/stream-synced-at';
import { clearPageLocalWorkspaceStore } from '@velmora/sync/web/clear-page-local-workspace-store';
import { configurePageChatBackground } from '@velmora/sync/web/configured-page';
import { deleteWebDatabaseFile } from '@velmora/sync/web/delete-web-database-file';
import { pageDeviceTroubles } from '@velmora/sync/web/page-device-troubles';
import { pageLocalChatStore } from '@velmora/sync/web/page-local-chat-store';
import { pageLocalDocumentStore } from '@velmora/sync/web/page-local-document-store';
import { pageLocalWorkspaceStore } from '@velmora/sync/web/page-local-workspace-store';
import { pageRowBodyCache } from '@velmora/sync/web/page-row-body-cache';
import { pageServices } from '@velmora/sync/web/page-services';
import { pageTableChangeMarks } from '@velmora/sync/web/page-table-change-marks';

/** A window of the program without its screens: only the local database, with a sign-in that the test provides. */
function openPage() {
  const query = new URLSearchParams(location.search);
  const siteAddress = query.get('site')!;
  const tokens = heldToken(query.get('token')!, query.get('person')!);
  const http: HttpClient = createHttpClient({
    baseUrl: siteAddress,
    tokens,
    fetch: (...given) => fetch(...given),
  });

  configurePageChatBackground({
    tokens,
    http,
    siteAddress,
    siteOrigin: new URL(siteAddress).origin,
    fetch: (...given) => fetch(...given),
    documentStore: () => pageLocalDocumentStore,
    openAddress: () => {},
    bringToFront: () => {},
  });

  return {
    store: pageLocalWorkspaceStore,
    chat: pageLocalChatStore,
    documents: pageLocalDocumentStore,
    rowBodies: pageRowBodyCache,
    changeMarks: pageTableChangeMarks,
    troubles: pageDeviceTroubles,
    startChatBackground: pageServices.chatBackground.startUntilItWorks,
    clear: clearPageLocalWorkspaceStore,
    deleteWebDatabaseFile,
    streamSyncedAt,
    createMessageHistory: (id: string, personId: string) =>
      createMessageHistory(id, chatMessagesFor(personId)),
    readConversations,
    subscribeConversationMessages,
  };
}

function heldToken(accessToken: string, ownerId: string): TokenSource {
  let signOutHasBegun = false;
  return {
    start: async () => {},
    current: () => ({ accessToken, refreshToken: 'none', expiresAt: Number.MAX_SAFE_INTEGER, ownerId }),
    token: () => accessToken,
    isLeaving: () => false,
    ensure: async () => accessToken,
    finishSignIn: async () => null,
    revoke: async () => {},
    clear: async () => {},
    subscribe: () => () => {},
    onSignIn: () => () => {},
    beginSignOut: () => void (signOutHasBegun = true),
    signOutHasBegun: () => signOutHasBegun,
    signInHasEnded: () => signOutHasBegun,
  };
}

export type DatabasePage = ReturnType<typeof openPage>;

Object.assign(globalThis, { databasePage: openPage() });
