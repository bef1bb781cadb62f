import { defineFeature } from '../../kit/feature';
import { blockRoutes } from './block-routes';
import { createChatService } from './chat-service';
import { chatsOfProjects } from './chats-of-projects';
import { conversationRoutes } from './conversation-routes';
import { runLineQueues } from './customer-delivery';
import { customerRoutes } from './customer-routes';
import { followSiteAddress } from './follow-site-address';
import { letReadersSeeAssets } from './message-body';
import { messageRoutes } from './message-routes';
import { keepParticipantProfilesCurrent } from './participants';
import { scheduledRoutes } from './scheduled-routes';
import { runScheduledMessages } from './scheduled-sending';
import { conversationSeed } from './seed/conversation-seed';
import { conversationStreams } from './streams';

export default defineFeature({
  routes: [...conversationRoutes, ...messageRoutes, ...customerRoutes, ...scheduledRoutes, ...blockRoutes],
  streams: conversationStreams,
  services: { chat: createChatService },
  seeds: { conversation: conversationSeed },
  start(site) {
    followSiteAddress(site);
    keepParticipantProfilesCurrent(site);
    letReadersSeeAssets(site);
    runLineQueues(site);
    runScheduledMessages(site);
    site.services.projectThings.offer(chatsOfProjects);
  },
});
