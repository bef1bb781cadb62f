import {
  notificationBody,
  notificationSenderName,
  notificationTag,
  notificationTitle,
} from '../../conversation/alerts/message-alert';
import type { Message } from '../../conversation/message';
import type { LoadableAddress } from '../../media-file/media-file-reader';
import type { Timers } from '../../time/timers';
import { createInitialsAvatar, cutIntoACircle } from './alert-picture';
import { showBrowserNotification, type AlertEnvironment, type AlertPermission } from './browser-notification';

export interface MessageNotificationParts {
  environment: AlertEnvironment;
  permission: AlertPermission;
  /** Turns the site's address of a picture into one whose pixels a canvas may read. */
  pictureAddress(url: string): Promise<LoadableAddress>;
  timers?: Pick<Timers, 'after'>;
}

export interface MessageNotifications {
  /** Settles once the alert was shown or turned down. */
  send(message: Message, onOpen: () => void): Promise<void>;
}

export function createMessageNotifications(parts: MessageNotificationParts): MessageNotifications {
  const { environment, permission, timers } = parts;

  async function roundPicture(avatarUrl: string): Promise<string> {
    const address = await parts.pictureAddress(avatarUrl);
    return cutIntoACircle(address.url).finally(() => address.release());
  }

  return {
    async send(message, onOpen) {
      const avatarUrl = message.sender?.avatarUrl;
      const picture = avatarUrl ? await roundPicture(avatarUrl).catch(() => null) : null;
      const options = {
        title: notificationTitle(message),
        body: notificationBody(message),
        icon: picture ?? createInitialsAvatar(notificationSenderName(message)),
        tag: notificationTag(message),
        onClick: onOpen,
      };
      showBrowserNotification(environment, permission, options, timers);
    },
  };
}
