import { isReportableMessage } from '@velmora/core/conversation/blocks/person-block-rules';
import type { SiteTables } from '../../kit/feature';
import { refusal } from '../../kit/refusal';
import { readableMessage } from './participants';
import { conversationRecord, messageRecord } from './records';

/** Ends the request unless the person is in the message's chat and may report it. */
export function requireReportableMessage(tables: SiteTables, personId: string, messageId: string): void {
  const { message, conversation } = readableMessage(tables, personId, messageId);
  const chat = conversationRecord(tables, conversation.id, personId);
  if (!isReportableMessage(messageRecord(tables, message), chat, personId))
    throw refusal(403, '這則訊息不能檢舉。');
}
