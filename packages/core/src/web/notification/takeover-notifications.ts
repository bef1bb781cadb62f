import { conversationAlertTag } from '../../conversation/alerts/message-alert';
import { type AlertEnvironment, type AlertPermission, showBrowserNotification } from './browser-notification';

/** The agent asks the person to take over the Built-in Browser. */
export interface TakeoverNotice {
  conversationId: string;
  /** The id of the message with the request. Each is announced once. */
  messageId: string;
  /** What the person should do. */
  words: string;
}

export function createTakeoverNotifications(environment: AlertEnvironment, permission: AlertPermission) {
  const announced = new Set<string>();

  return {
    show({ conversationId, messageId, words }: TakeoverNotice): void {
      if (announced.has(messageId)) return;
      announced.add(messageId);
      showBrowserNotification(environment, permission, {
        title: 'AI Agent 在等你接手瀏覽器',
        body: words,
        // Replaces the notification of the message itself.
        tag: conversationAlertTag(conversationId),
        // Nothing else to do: the conversation is already open, and every click brings the window to the front.
        onClick() {},
      });
    },
  };
}
