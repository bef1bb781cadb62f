/*
 * Puts the chat channels together as one feature: its table, its routes for settings, webhooks and
 * permissions, and three seeded channels. Two of them belong to a project and one is private, so
 * both kinds of readers occur.
 */
import { defineFeature } from '../../kit/feature';
import { SEEDED_PROJECTS } from '../people/seeded-projects';
import { channelRights, type ChatChannelRow, FACEBOOK_TYPE } from './channel-kind';
import { channelRoutes } from './channel-routes';
import { webhookRoutes } from './webhook-routes';

declare module '../../kit/feature' {
  interface SiteRows {
    chatChannels: ChatChannelRow;
  }
}

/**
 * All seeded channels are active, without which the webhooks would ignore them.
 */
const SHARED = { ownerId: 'lin', isActive: true, roleIds: [] };

/** The accounts through which the customers of the seed `conversation` write. */
const SEEDED_CHANNELS: ChatChannelRow[] = [
  {
    ...SHARED,
    id: 'line-channel',
    projectId: SEEDED_PROJECTS.harbour,
    type: 'line',
    name: '港邊書店官方帳號',
    secrets: { channel_token: 'practice-line-token', channel_secret: 'practice-line-secret' },
  },
  {
    ...SHARED,
    id: 'facebook-channel',
    projectId: SEEDED_PROJECTS.harbour,
    type: FACEBOOK_TYPE,
    name: '港邊書店粉絲專頁',
    pageId: '1001',
    verifyToken: 'harbour',
    secrets: { channel_token: 'practice-page-token', app_secret: 'practice-app-secret' },
  },
  {
    ...SHARED,
    id: 'instagram-channel',
    projectId: null,
    type: FACEBOOK_TYPE,
    name: 'yijun.studio',
    pageId: '2001',
    instagramAccountId: '2002',
    verifyToken: 'studio',
    secrets: { channel_token: 'practice-studio-token', app_secret: 'practice-studio-secret' },
  },
];

export default defineFeature({
  routes: [...channelRoutes, ...webhookRoutes, ...channelRights.routes],
  start: ({ services }) => services.projectThings.offer(channelRights.thingsOfProjects('聊天頻道')),
  seeds: {
    chatChannels: {
      needs: ['conversation'],
      // The rows keep the fixed ids written above, because a chat refers to its channel by id and
      // would lose it under a new one.
      plant: ({ tables }) => SEEDED_CHANNELS.forEach((row) => tables.chatChannels.put(row)),
    },
  },
});
