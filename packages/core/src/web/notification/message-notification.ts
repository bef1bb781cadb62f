import {
  notificationBody,
  notificationSenderName,
  notificationTag,
  notificationTitle,
} from '../../conversation/alerts/message-alert';
import type { NamedAgent } from '../../conversation/chat-agents';
import type { Message } from '../../conversation/message';
import type { LoadableAddress } from '../../media-file/media-file-reader';
import { systemTimers, type Timers } from '../../time/timers';
import { withinTime } from '../../time/within-time';
import { createInitialsAvatar, cutIntoACircle } from './alert-picture';
import { showBrowserNotification, type AlertEnvironment, type AlertPermission } from './browser-notification';

/** The alerts behind this one wait too, so a picture that does not come is left out. */
const PICTURE_WITHIN_MS = 3000;

export interface MessageNotificationParts {
  environment: AlertEnvironment;
  permission: AlertPermission;
  /** Those of the person's chat, which name the senders of AI replies. */
  agents: readonly NamedAgent[];
  /** Turns the site's address of a picture into one whose pixels a canvas may read. */
  pictureAddress(url: string): Promise<LoadableAddress>;
  timers?: Pick<Timers, 'after'>;
}

export interface MessageNotifications {
  /** Settles once the alert was shown or turned down. */
  send(message: Message, onOpen: () => void): Promise<void>;
}

export function createMessageNotifications(parts: MessageNotificationParts): MessageNotifications {
  const { environment, permission, agents, timers = systemTimers } = parts;

  async function roundPicture(avatarUrl: string): Promise<string> {
    const address = await parts.pictureAddress(avatarUrl);
    return cutIntoACircle(address.url).finally(() => address.release());
  }

  return {
    async send(message, onOpen) {
      const avatarUrl = message.sender?.avatarUrl;
      const picture = avatarUrl
        ? await withinTime(() => roundPicture(avatarUrl), PICTURE_WITHIN_MS, timers).catch(() => null)
        : null;
      const options = {
        title: notificationTitle(message, agents),
        body: notificationBody(message),
        icon: picture ?? createInitialsAvatar(notificationSenderName(message, agents)),
        tag: notificationTag(message),
        onClick: onOpen,
      };
      showBrowserNotification(environment, permission, options, timers);
    },
  };
}
