import { isRecord } from '../value/is-record';
import type { Message } from './message';

/** Stored in an AI reply that was started by scheduled work. */
export interface ScheduledReply {
  workflow_id: string;
  name: string;
  request: string;
}

export function scheduledReplyOf(message: Pick<Message, 'metadata'>): ScheduledReply | null {
  const mark = message.metadata?.scheduled_work;
  if (!isRecord(mark)) return null;
  const { workflow_id, name, request } = mark;
  if (typeof workflow_id !== 'string' || typeof name !== 'string' || typeof request !== 'string') return null;
  return { workflow_id, name, request };
}

export function scheduledReplyLine(name: string): string {
  return `排程工作：${name}`;
}

/** Also true if `scheduledReplyOf` cannot read the mark. */
export function hasScheduledReplyMark(message: Pick<Message, 'metadata'>): boolean {
  return (message.metadata?.scheduled_work ?? null) !== null;
}
