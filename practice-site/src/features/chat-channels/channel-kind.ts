import { WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import { CHANNELS_ADDRESS } from '@velmora/core/settings/chat-channels/channel-requests';
import { definePermissions } from '../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../shared/permission/owner-and-place-in';
import type { Belonging } from '../../shared/permission/grantees';
import { moveChatsWithChannel } from './channel-chats';

export const FACEBOOK_TYPE = 'facebook';

export const SECRET_KEYS = ['channel_token', 'channel_secret', 'app_secret'] as const;

/**
 * Connects one account of an outside platform, which sends its customers' messages to the webhook address of its type.
 */
export interface ChatChannelRow extends Belonging {
  id: string;
  type: string;
  name: string;
  isActive: boolean;
  /** The roles that are notified of new messages. None means everybody. */
  roleIds: string[];
  pageId?: string;
  instagramAccountId?: string;
  verifyToken?: string;
  /** The secrets are never sent to a client. */
  secrets: Partial<Record<(typeof SECRET_KEYS)[number], string>>;
}

/** Only the owner manages a channel, and only workflows are granted its chats. */
export const channelRights = definePermissions({
  name: 'chat-channel',
  path: CHANNELS_ADDRESS,
  rights: [
    { value: 'reply', label: '回覆', includes: ['view'] },
    { value: 'view', label: '讀取' },
  ],
  grantees: [WORKFLOW_KIND],
  move: 'clear',
  ...ownerAndPlaceIn('chatChannels'),
  write(site, id, belonging) {
    const before = site.tables.chatChannels.get(id)!;
    const isMoved = before.projectId !== belonging.projectId;
    const after = { ...before, ...belonging, ...(isMoved && { roleIds: [] }) };
    site.tables.chatChannels.put(after);
    moveChatsWithChannel(site, before, after);
  },
});
