/*
 * Puts the AI agent together as one feature of the site: its routes, streams, seed and `agent`
 * service, and what must happen when the site starts. At the start it cleans up interrupted jobs
 * and tells the asset service who may read the files of a message.
 */
import { defineFeature } from '../../kit/feature';
import { createAgent, type Agent } from './agent';
import { conversationPages } from './conversations/conversation-pages';
import { conversationRoutes } from './conversations/conversation-routes';
import { ASSET_PLACE_KIND } from './conversations/save-message';
import { searchRoutes } from './conversations/search-routes';
import { practicePageRoute } from './orders/browser-orders';
import { replyRoutes } from './reply-routes';
import { aiAgentSeed } from './seed/ai-agent-seed';
import { aiAgentStreams } from './streams';
import { taskRoutes } from './task-routes';
import { cleanUpInterruptedJobs } from './work/mark-conversation-idle';

/**
 * Adds `agent` to the interface for the type checker only. The value comes from `services` below,
 * so both must use the same name.
 */
declare module '../../kit/feature' {
  interface SiteServices {
    agent: Agent;
  }
}

export default defineFeature({
  routes: [
    ...conversationRoutes,
    ...searchRoutes,
    ...replyRoutes,
    ...taskRoutes,
    ...conversationPages,
    practicePageRoute,
  ],
  streams: aiAgentStreams,
  seeds: { aiAgent: aiAgentSeed },
  services: { agent: createAgent },
  start(site) {
    const { tables, services } = site;
    cleanUpInterruptedJobs(site);
    // A message's file may be read by the creator of the conversation that holds the message. If
    // the conversation is missing, `creator_id` is undefined and the answer is no.
    services.assets.setReaders(ASSET_PLACE_KIND, (personId, messageId) => {
      const conversationId = tables.ai_messages.get(messageId)?.conversation_id ?? '';
      return tables.ai_conversations.get(conversationId)?.creator_id === personId;
    });
  },
});
