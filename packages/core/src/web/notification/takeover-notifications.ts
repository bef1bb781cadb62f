import { conversationAlertTag } from '../../conversation/alerts/message-alert';
import { type AlertEnvironment, type AlertPermission, showBrowserNotification } from './browser-notification';

/** The agent waits for the person to take over the Built-in Browser. */
export interface TakeoverNotice {
  conversationId: string;
  /** The message that carries the question. Each is announced once. */
  messageId: string;
  /** What the agent asks the person to do. */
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
        // It takes the place of the alert of the same message.
        tag: conversationAlertTag(conversationId),
        // The conversation is the open one, so bringing the window to the front is all that a press has to do.
        onClick() {},
      });
    },
  };
}
