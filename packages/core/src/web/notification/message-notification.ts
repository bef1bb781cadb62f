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

/** If the sender's picture has not loaded after this time, the notification is shown with their initials. */
const PICTURE_WITHIN_MS = 3000;

export interface MessageNotificationParts {
  environment: AlertEnvironment;
  permission: AlertPermission;
  /** The agents of the person's chat, which are needed to name the senders of AI replies. */
  agents(): readonly NamedAgent[];
  /** Converts the address of a picture to one that can be drawn on a readable canvas. */
  pictureAddress(url: string): Promise<LoadableAddress>;
  timers?: Pick<Timers, 'after'>;
}

export interface MessageNotifications {
  /** Resolves when the notification was shown, refused or replaced by that of a newer message. */
  send(message: Message, onOpen: () => void): Promise<void>;
}

export function createMessageNotifications(parts: MessageNotificationParts): MessageNotifications {
  const { environment, permission, timers = systemTimers } = parts;

  async function roundPicture(avatarUrl: string): Promise<string> {
    const address = await parts.pictureAddress(avatarUrl);
    return cutIntoACircle(address.url).finally(() => address.release());
  }

  /**
   * The pictures that are loading, by address. When the computer wakes up after days, thousands of messages may arrive at
   * once, and with a request for each of them, the browser would refuse all others of the page.
   */
  const loading = new Map<string, Promise<string | null>>();

  function pictureOf(avatarUrl: string): Promise<string | null> {
    const running = loading.get(avatarUrl);
    if (running) return running;
    const picture = withinTime(() => roundPicture(avatarUrl), PICTURE_WITHIN_MS, timers)
      .catch(() => null)
      .finally(() => loading.delete(avatarUrl));
    loading.set(avatarUrl, picture);
    return picture;
  }

  /** The newest message of each tag that is not shown yet. */
  const newest = new Map<string, Message>();

  return {
    async send(message, onOpen) {
      const tag = notificationTag(message);
      newest.set(tag, message);
      const avatarUrl = message.sender?.avatarUrl;
      const picture = await (avatarUrl ? pictureOf(avatarUrl) : null);
      // A newer message with this tag has arrived meanwhile, and its notification replaces this one.
      if (newest.get(tag) !== message) return;
      newest.delete(tag);
      const agents = parts.agents();
      const options = {
        title: notificationTitle(message, agents),
        body: notificationBody(message),
        icon: picture ?? createInitialsAvatar(notificationSenderName(message, agents)),
        tag,
        onClick: onOpen,
      };
      showBrowserNotification(environment, permission, options, timers);
    },
  };
}
