import { parsedJson } from '../../json/parsed-json';
import { textOrNull } from '../../text/text-or-null';
import { serverTimeMs } from '../../time/time-words';
import type { MessageAttachment, MessageMention } from '../message';
import { attachmentsOf } from '../message-attachments';
import { mentionsOf } from '../message-mentions';
import { safeJsonParse } from '../metadata';

/**
 * The site chooses the words for its states, except "sending". So any other message is "unsent" if the site gives a
 * reason, and otherwise "waiting".
 */
export type ScheduledMessageStatus = 'waiting' | 'sending' | 'unsent';

export interface ScheduleTarget {
  conversationId: string;
  /** The id of the thread's first message if this is a reply in a thread, else null. */
  parentId: string | null;
}

export interface ScheduledMessage extends ScheduleTarget {
  id: string;
  content: string;
  mentions: readonly MessageMention[];
  pics: MessageAttachment[];
  files: MessageAttachment[];
  /** An ISO instant in UTC. */
  sendAt: string;
  status: ScheduledMessageStatus;
  /** The site's explanation of why the message was not sent. */
  unsentReason: string | null;
}

/** A row of `chat_scheduled_messages` as the local query returns it. */
export type ScheduledMessageRow = Partial<
  Record<
    | 'id'
    | 'conversationId'
    | 'parentId'
    | 'content'
    | 'mentions'
    | 'metadata'
    | 'sendAt'
    | 'status'
    | 'unsentReason',
    unknown
  >
>;

/** Returns null for a broken row. */
export function scheduledMessageOf(row: ScheduledMessageRow): ScheduledMessage | null {
  const { id, conversationId } = row;
  const sendAtMs = serverTimeMs(textOrNull(row.sendAt));
  if (typeof id !== 'string' || typeof conversationId !== 'string' || sendAtMs === null) return null;

  const metadata = safeJsonParse(textOrNull(row.metadata));
  const unsentReason = textOrNull(row.unsentReason) || null;
  return {
    id,
    conversationId,
    parentId: textOrNull(row.parentId),
    content: textOrNull(row.content) ?? '',
    mentions: mentionsOf({ metadata: { mentions: parsedJson(textOrNull(row.mentions) ?? '') } }),
    pics: attachmentsOf(metadata, 'pics'),
    files: attachmentsOf(metadata, 'files'),
    sendAt: new Date(sendAtMs).toISOString(),
    status: row.status === 'sending' ? 'sending' : unsentReason ? 'unsent' : 'waiting',
    unsentReason,
  };
}
