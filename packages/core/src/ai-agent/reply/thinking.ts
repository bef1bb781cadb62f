import { cutText } from '../../text/cut-text';
import { textOrNull } from '../../text/text-or-null';

export const THINKING_LIVE_WORDS = '正在思考';
export const THINKING_SHOW_WORDS = '顯示思考內容';
export const THINKING_HIDE_WORDS = '隱藏思考內容';

const TITLE_LENGTH = 40;

/** Markdown marks at the start of a line, and those for emphasis and code. A single underscore may belong to a name. */
const MARKDOWN_MARKS = /^\s*(?:(?:#+|>|[-+])\s+)+|[*`]|__|~~/g;

/** The thinking of a message that has no reply parts. */
export function thinkingOf(message: {
  thinking?: string | null;
  metadata?: Record<string, unknown> | null;
}): string {
  return message.thinking || textOrNull(message.metadata?.thinking) || '';
}

/** The last line of the thinking so far. While thinking streams, this title changes with it. */
export function thinkingTitleOf(text: string): string {
  const trimmed = text.trim();
  const line = trimmed.slice(trimmed.lastIndexOf('\n') + 1);
  return cutText(line.replace(MARKDOWN_MARKS, '').trim(), TITLE_LENGTH, '...');
}
