import type { Conversation } from './conversation';
import type { Message } from './message';
import { senderKindOf } from './sender-types';

/** Replies to LINE are sent in batches. A batch is sent this long after its last reply was written. */
export const LINE_SEND_DEBOUNCE_SECONDS = 60;

export const SEND_STATUSES = ['queued', 'sent', 'failed'] as const;
export type ExternalSendStatus = (typeof SEND_STATUSES)[number];

type Reply = Pick<Message, 'sender_type' | 'metadata'>;
type Chat = Pick<Conversation, 'type' | 'external_platform'> | null | undefined;

export function getExternalSendStatus(message: Pick<Message, 'metadata'>): ExternalSendStatus | null {
  return SEND_STATUSES.find((status) => status === message.metadata?.external_send_status) ?? null;
}

export function isExternalStaffReply(message: Reply, conversation: Chat): boolean {
  return conversation?.type === 'external' && senderKindOf(message) === 'member';
}

/** Facebook and Instagram have no queue, so a reply to them counts as "sending" only until its row has synced. */
export function isExternalReplySending(message: Reply, conversation: Chat, isOptimistic: boolean): boolean {
  return (
    isExternalStaffReply(message, conversation) &&
    (isOptimistic || getExternalSendStatus(message) === 'queued')
  );
}

export function isLineQueuedReply(message: Reply, conversation: Chat): boolean {
  return conversation?.external_platform === 'line' && isExternalReplySending(message, conversation, false);
}

/** When the batch of replies will be sent, by the site's clock. Null if none is waiting. */
export function lineQueuedFlushAtMs(messages: readonly Reply[], conversation: Chat): number | null {
  if (conversation?.external_platform !== 'line') return null;
  let latestMicroseconds = 0;
  for (const message of messages) {
    const queuedAt = message.metadata?.external_queued_at;
    if (typeof queuedAt !== 'number' || getExternalSendStatus(message) !== 'queued') continue;
    latestMicroseconds = Math.max(latestMicroseconds, queuedAt);
  }
  return latestMicroseconds > 0 ? latestMicroseconds / 1000 + LINE_SEND_DEBOUNCE_SECONDS * 1000 : null;
}

/** Never more than `maxSeconds`, because this computer's clock may be behind the site's. */
export function queuedSecondsLeft(
  flushAtMs: number | null | undefined,
  nowMs: number,
  maxSeconds = Infinity,
): number | null {
  if (flushAtMs === null || flushAtMs === undefined) return null;
  return Math.min(maxSeconds, Math.max(0, Math.ceil((flushAtMs - nowMs) / 1000)));
}
