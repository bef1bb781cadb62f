import { attachmentsOf } from '@velmora/core/conversation/message-attachments';
import { mentionsOf } from '@velmora/core/conversation/message-mentions';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { Site } from '../../kit/site';
import { isReplyWindowClosed } from './customer-delivery';
import type { MessageBody } from './message-body';
import { ownParticipant } from './participants';
import { metadataOf, type ScheduledRow } from './rows';

/** Sends each Scheduled Message when it is due. A test makes one due by patching its `send_at`. */
export function runScheduledMessages(site: Site): void {
  const table = site.tables.chat_scheduled_messages;
  const cancelById = new Map<string, () => void>();

  const follow = (id: string, row: ScheduledRow | undefined) => {
    cancelById.get(id)?.();
    cancelById.delete(id);
    if (row?.status === 'waiting') {
      const begin = () => table.patch(id, { status: 'sending', updated_at: site.time() });
      cancelById.set(id, site.after(Date.parse(row.send_at ?? '') - site.now(), begin));
    } else if (row?.status === 'sending') {
      site.run(async () => {
        await site.pause(800);
        if (table.get(id) === row) sendScheduled(site, row);
      });
    }
  };

  for (const row of table.all()) follow(row.id, row);
  table.onChange(({ id, row }) => follow(id, row));
}

/** The message takes over the row's id. A row that cannot be sent stays, marked with the reason. */
export function sendScheduled(site: Site, row: ScheduledRow): { ok: true } | { ok: false; reason: string } {
  const table = site.tables.chat_scheduled_messages;
  const reason = obstacleTo(site, row);
  if (reason) {
    // `site.run` keeps this change even if it was made by a request for sending the message now. Everything else that
    // such a request has changed is undone, because it is refused.
    site.run(() => table.patch(row.id, { status: 'unsent', unsent_reason: reason, updated_at: site.time() }));
    return { ok: false, reason };
  }
  table.remove(row.id);
  site.services.chat.post({
    ...scheduledBodyOf(row),
    id: row.id,
    conversationId: row.conversation_id!,
    parentId: row.parent_id,
    senderType: USER_PARTICIPANT_TYPE,
    senderId: row.writer_id!,
  });
  return { ok: true };
}

export function scheduledBodyOf(row: ScheduledRow): MessageBody {
  return {
    content: row.content ?? '',
    mentions: mentionsOf({ metadata: { mentions: parsedJson(row.mentions ?? '') } }),
    pics: attachmentsOf(metadataOf(row), 'pics'),
    files: attachmentsOf(metadataOf(row), 'files'),
  };
}

export function scheduledColumnsOf({ content, mentions, pics, files }: MessageBody) {
  return { content, mentions: JSON.stringify(mentions), metadata: JSON.stringify({ pics, files }) };
}

function obstacleTo(site: Site, row: ScheduledRow): string | null {
  const { tables } = site;
  const conversation = tables.chat_conversations.get(row.conversation_id ?? '');
  if (
    !conversation ||
    conversation.deleted_at ||
    !ownParticipant(tables, row.writer_id ?? '', conversation.id)
  ) {
    return '你已不在這個對話裡。';
  }
  if (row.parent_id) {
    const parent = tables.chat_messages.get(row.parent_id);
    return parent && !parent.deleted_at ? null : '要回覆的訊息已經刪除。';
  }
  return isReplyWindowClosed(site, conversation) ? '距離客戶的最後一則訊息已超過 24 小時。' : null;
}
