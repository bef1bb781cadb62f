/*
 * Adapts the page's services to the startup object that the AI chat hooks expect. Most entries
 * hand on functions of the page unchanged; only reading the agents and opening the local store add
 * steps.
 */
import { SignInEnded } from '@velmora/core/http/http-client';
import type { WebPush } from '@velmora/core/web/push/web-push';
import type { AiAgentChatStartup } from '@velmora/hooks/ai-agent/chat/page/ai-agent-chat-startup';
import { aiChatSessionWatches } from '@velmora/hooks/ai-agent/chat/visit/ai-chat-session-watches';
import type { PageServices } from '@velmora/sync/web/create-page-services';

/**
 * Call it once for each app, with `oncePerPage`. All apps use the page's one Chat Background, so the database is opened
 * and connected only once.
 */
export function createPageAiAgentChatStartup({
  page,
  webPush = null,
}: {
  page: PageServices;
  webPush?: WebPush | null;
}): AiAgentChatStartup {
  // These functions are handed on detached from `page`, so they must not rely on `this` being the
  // page.
  const { chatBackground, notificationPermission, bringToFront, openAddress, alertsHere } = page;
  return {
    knownConfig: chatBackground.knownConfig,
    loadConfig: chatBackground.loadAheadOfDatabase,
    // A config without agents gives an empty list, so callers needn't handle a missing one.
    loadAgentDirectory: async () => (await chatBackground.loadConfig()).agents ?? [],
    async openLocalChatStore() {
      // This must come before the store is touched: a falsy result means the sign-in has ended,
      // and the throw keeps the local store from being opened.
      if (!(await chatBackground.loadForApp())) throw new SignInEnded();
      const reader = await page.localChatStore();
      await reader.openLocal();
      return reader;
    },
    connectLocalChatStore: chatBackground.connect,
    notifications: {
      permission: notificationPermission,
      bringToFront,
      openAddress,
      alertsHere,
      knownAgents: chatBackground.knownAgents,
      webPush,
    },
    sessionWatches: aiChatSessionWatches,
  };
}
