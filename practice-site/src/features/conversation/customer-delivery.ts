import { getExternalSendStatus, lineQueuedFlushAtMs } from '@velmora/core/conversation/external-reply';
import type { Metadata } from '@velmora/core/conversation/metadata';
import type { SiteTables } from '../../kit/feature';
import type { Site } from '../../kit/site';
import { metadataOf, metadataWith, type ConversationRow, type MessageRow } from './rows';

const REPLY_WINDOW_MS = 24 * 3_600_000;

/** The state of a staff reply before it is sent. Only LINE takes replies in batches. */
export function outgoingMetadata(site: Site, conversation: ConversationRow): Metadata {
  if (conversation.external_platform !== 'line') return {};
  return { external_send_status: 'queued', external_queued_at: site.now() * 1000 };
}

/** Writes whether Facebook or Instagram took a reply. They respond after its row has synced. */
export function writeDelivery(site: Site, conversation: ConversationRow, messageId: string): void {
  const row = site.tables.chat_messages.get(messageId);
  if (!row) return;
  const external_send_status = isReplyWindowClosed(site, conversation) ? 'failed' : 'sent';
  const metadata = metadataWith(row, { external_send_status });
  site.tables.chat_messages.patch(row.id, { metadata, updated_at: site.time() });
}

/** Facebook and Instagram take a reply only within 24 hours of the customer's last message. */
export function isReplyWindowClosed(site: Site, conversation: ConversationRow): boolean {
  const { external_platform: platform, last_customer_message_at: lastWritten } = conversation;
  if (platform !== 'facebook' && platform !== 'instagram') return false;
  return !lastWritten || site.now() - Date.parse(lastWritten) > REPLY_WINDOW_MS;
}

/** Sends the queued replies of each LINE chat together, after a wait. Every new reply starts the wait again. */
export function runLineQueues(site: Site): void {
  const { tables } = site;
  const cancelByConversation = new Map<string, () => void>();

  const waitForBatch = (conversationId: string) => {
    cancelByConversation.get(conversationId)?.();
    const replies = queuedReplies(tables, conversationId).map((row) => ({
      sender_type: null,
      metadata: metadataOf(row),
    }));
    const dueAt = lineQueuedFlushAtMs(replies, { type: 'external', external_platform: 'line' });
    if (dueAt === null) return;
    cancelByConversation.set(
      conversationId,
      site.after(dueAt - site.now(), () => flushLineQueue(site, conversationId)),
    );
  };

  for (const { id } of tables.chat_conversations.where({ external_platform: 'line' })) waitForBatch(id);
  tables.chat_messages.onChange(({ row, was }) => {
    if (row?.conversation_id && !was && isQueued(row)) waitForBatch(row.conversation_id);
  });
}

export function flushLineQueue(site: Site, conversationId: string): void {
  for (const row of queuedReplies(site.tables, conversationId)) {
    const metadata = metadataWith(row, { external_send_status: 'sent', external_queued_at: undefined });
    site.tables.chat_messages.patch(row.id, { metadata, updated_at: site.time() });
  }
}

const isQueued = (row: MessageRow) => getExternalSendStatus({ metadata: metadataOf(row) }) === 'queued';

const queuedReplies = (tables: SiteTables, conversationId: string) =>
  tables.chat_messages.where({ conversation_id: conversationId }).filter(isQueued);
