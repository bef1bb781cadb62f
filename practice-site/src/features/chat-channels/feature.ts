import { defineFeature } from '../../kit/feature';
import { type ChatChannelRow, channelRights } from './channel-kind';
import { channelRoutes } from './channel-routes';
import { SEEDED_CHANNELS } from './seeded-channels';
import { webhookRoutes } from './webhook-routes';

declare module '../../kit/feature' {
  interface SiteRows {
    chatChannels: ChatChannelRow;
  }
}

export default defineFeature({
  routes: [...channelRoutes, ...webhookRoutes, ...channelRights.routes],
  start: ({ services }) => services.projectThings.offer(channelRights.thingsOfProjects('聊天頻道')),
  seeds: {
    chatChannels: {
      needs: ['conversation'],
      plant: ({ tables }) => SEEDED_CHANNELS.forEach((row) => tables.chatChannels.put(row)),
    },
  },
});
