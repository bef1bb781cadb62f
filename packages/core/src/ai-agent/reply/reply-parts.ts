import { isPlainRecord } from '../../value/is-plain-record';
import { textOrNull } from '../../text/text-or-null';
import { numberedCallOf, type ToolStatus } from './tool-call';

export interface WordsPart {
  type: 'text';
  /** In Markdown. */
  text: string;
}

export interface ThinkingPart {
  type: 'thinking';
  text: string;
  /** True while the piece is being written. */
  live?: boolean;
}

export interface ToolPart {
  type: 'tool';
  position: number;
  name: string;
  label: string | null;
  subject: string | null;
  status: ToolStatus;
  /** Only set while a reply streams. For a saved call they are fetched when it is opened. */
  arguments?: string;
  result?: string | null;
}

/** A reply is a list of these, in the order in which the agent made them. */
export type ReplyPart = WordsPart | ThinkingPart | ToolPart;

/**
 * The parts of a message. Null if it has none, so that its `content` is shown. The site chooses under which key of the
 * metadata it stores them, so they are found by their shape.
 */
export function replyPartsOf(message: {
  replyParts?: readonly ReplyPart[] | null;
  metadata?: Record<string, unknown> | null;
}): readonly ReplyPart[] | null {
  if (message.replyParts) return message.replyParts;
  for (const stored of Object.values(message.metadata ?? {})) {
    const parts = Array.isArray(stored) ? stored.flatMap((entry) => storedPart(entry) ?? []) : [];
    if (parts.length > 0) return parts;
  }
  return null;
}

export function storedPart(value: unknown): ReplyPart | null {
  if (!isPlainRecord(value)) return null;
  if (value.type === 'text' || value.type === 'thinking') {
    return typeof value.text === 'string' ? { type: value.type, text: value.text } : null;
  }
  const call = value.type === 'tool' ? numberedCallOf(value) : null;
  return (
    call && { type: 'tool', ...call, label: textOrNull(value.label), subject: textOrNull(value.subject) }
  );
}

export function toolCallCountOf(parts: readonly ReplyPart[]): number {
  return parts.filter((part) => part.type === 'tool').length;
}

/** Whether the end of the reply already shows that work goes on, so that no further spinner is needed. */
export function replyShowsItsWork(parts: readonly ReplyPart[] | null | undefined): boolean {
  const last = parts?.at(-1);
  if (last?.type === 'tool') return last.status === 'running';
  return last?.type === 'thinking' && last.live === true;
}
