/*
 * Gathers the page services that the conversation app starts with into one object and hands it out
 * through a hook. A client can provide its own startup through the context, for example one with
 * web push; otherwise one without push is made from the page services. Loading the configuration,
 * opening the local store and connecting it are separate calls, which the caller has to make.
 */
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import type { WebPush } from '@velmora/core/web/push/web-push';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import type { ChatBackground } from '@velmora/sync/web/chat-background';
import type { PageServices } from '@velmora/sync/web/create-page-services';
import { createContext, useContext } from 'react';
import { usePageServices } from '../../page/page-services-context';
import { createConversationMessageAlerts } from '../alerts/conversation-message-alerts';

/** What the conversation app needs for its start. Created once for the page. */
export interface ConversationChatStartup {
  /** Returns null if the person is signing out. */
  loadConfig(): Promise<ChatConfig | null>;
  openLocalChatStore(): Promise<LocalChatReader>;
  connectLocalChatStore(): Promise<void>;
  notifications: Pick<PageServices, 'bringToFront' | 'openAddress' | 'alertsHere'> & {
    permission: PageServices['notificationPermission'];
    knownAgents: ChatBackground['knownAgents'];
    webPush: WebPush | null;
  };
  messageAlerts: typeof createConversationMessageAlerts;
}

export function createPageConversationChatStartup({
  page,
  webPush = null,
}: {
  page: PageServices;
  webPush?: WebPush | null;
}): ConversationChatStartup {
  const { chatBackground, notificationPermission: permission, bringToFront, openAddress, alertsHere } = page;
  return {
    loadConfig: () => chatBackground.loadForApp(),
    // Resolves only after `openLocal` has finished, so the caller does not get a reader that is
    // still being opened. If either step rejects, the caller gets the error.
    async openLocalChatStore() {
      const reader = await page.localChatStore();
      await reader.openLocal();
      return reader;
    },
    connectLocalChatStore: chatBackground.connect,
    notifications: {
      permission,
      bringToFront,
      openAddress,
      alertsHere,
      knownAgents: chatBackground.knownAgents,
      webPush,
    },
    messageAlerts: createConversationMessageAlerts,
  };
}

/** Only provided by clients with web push, so not in the desktop program. */
export const ConversationChatStartupContext = createContext<ConversationChatStartup | null>(null);

/**
 * Must return the same object for the same page. A store kept by the identity of the startup, as
 * in `pageConversationChat`, would otherwise be built again on a later render.
 */
const startupWithoutPush = oncePerPage((page) => createPageConversationChatStartup({ page }));

export function useConversationChatStartup(): ConversationChatStartup {
  const page = usePageServices();
  return useContext(ConversationChatStartupContext) ?? startupWithoutPush(page);
}
