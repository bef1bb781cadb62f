/*
 * Turns new messages in the local chat store into browser notifications while the page shows an
 * app that does not alert by itself. `onNewMessage` first makes the checks that need no database
 * read, then `alert` looks up the conversation, checks again and sends. Bursts of messages share
 * the running lookups in `reads`. A click on a notification opens the conversation's address in
 * the page.
 */
import { codingConversationPath } from '@velmora/core/coding/coding-address';
import { conversationPath } from '@velmora/core/conversation/address/conversation-address';
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { createMediaFileReader } from '@velmora/core/media-file/media-file-reader';
import { createMessageNotifications } from '@velmora/core/web/notification/message-notification';
import {
  browserNotificationEnvironment,
  currentPermission,
} from '@velmora/core/web/notification/notification-environment';
import { readAiConversationById } from '../../ai-agent/ai-conversation-reads';
import { readConversationById } from '../../conversation/conversation-reads';
import { createNewMessageNotifier } from '../../conversation/new-message-notifier';
import type { MessageTableName } from '../../conversation/watched-message-tables';
import type { LocalChatReader } from '../../local-chat-store/local-chat-reader';
import type { ChatBackground } from '../chat-background';
import type { PageParts } from '../page-parts';
import type { PageServices } from '../create-page-services';
import { pageAlertsItself } from './page-alerts-itself';

export { followWaitingQuestions } from '../../ai-agent/waiting-questions';

export interface PageMessageAlertParts
  extends Pick<PageServices, 'notificationPermission' | 'alertsHere'>, Pick<ChatBackground, 'knownAgents'> {
  config: ChatConfig;
  reader: LocalChatReader;
  page: PageParts;
}

/**
 * Shows alerts for new messages while the person is in an app that does not do so itself. Never stopped while the
 * page is open.
 */
export async function startPageMessageAlerts(parts: PageMessageAlertParts): Promise<void> {
  const { config, reader, page, notificationPermission: permission } = parts;
  const { currentUserId = '' } = config;
  const environment = browserNotificationEnvironment(page.bringToFront, parts.alertsHere);
  const files = createMediaFileReader({
    http: () => page.http,
    fetch: page.fetch,
    origin: page.siteOrigin,
    pageOrigin: location.origin,
  });
  const notifications = createMessageNotifications({
    environment,
    permission,
    // Asked anew at each use, because the background replaces its list of Agents whenever it loads
    // a config, and a list taken here would grow old while the page stays open.
    agents: () => parts.knownAgents().agents,
    pictureAddress: files.objectUrl,
  });
  permission.getState().sync();

  // An id that the first lookup does not find is looked up among the AI conversations, so null
  // means that neither has it.
  async function readConversation(id: string): Promise<Conversation | null> {
    const queries = reader.queryBuilder();
    return (await readConversationById(queries, id, currentUserId)) ?? readAiConversationById(queries, id);
  }

  /** The reads that are running, by id, so that many new messages of a conversation share one. */
  const reads = new Map<string, Promise<Conversation | null>>();
  function conversationOf(id: string): Promise<Conversation | null> {
    const running = reads.get(id);
    if (running) return running;
    // The `catch` makes a failed read look like an unknown conversation, so the failure alone does
    // not stop the alert. The entry is removed when the read ends, so a later message reads the
    // conversation afresh.
    const read = readConversation(id)
      .catch(() => null)
      .finally(() => reads.delete(id));
    reads.set(id, read);
    return read;
  }

  async function alert(message: Message, table: MessageTableName): Promise<void> {
    const conversation = await conversationOf(message.conversation_id);
    // Checked again because the person may have moved to another app during the read, and only now
    // is it known whether this is a coding conversation.
    if (pageAlertsItself(location.pathname, table, conversation?.is_coding)) return;
    await notifications.send(message, () => {
      // Without a conversation there is no address, so a click opens nothing.
      if (conversation) page.openAddress(addressOf(conversation));
    });
  }

  await createNewMessageNotifier({
    reader,
    currentUserId,
    onNewMessage(message, table) {
      // Checked before `alert`, so that a message that cannot be shown costs no read of its
      // conversation.
      if (
        pageAlertsItself(location.pathname, 'chat_messages') ||
        currentPermission(environment) !== 'granted'
      )
        return;
      // This is not awaited. Otherwise, the messages of a week would be shown one after another for minutes, when the
      // computer wakes up, and not only the newest of each conversation.
      void alert(message, table);
    },
  }).start();
}

function addressOf({ id, type, is_coding }: Conversation): string {
  return is_coding ? codingConversationPath(id) : conversationPath(type, id);
}
