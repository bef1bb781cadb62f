/*
 * Adds one row for each tool part of a reply and skips the other parts. Long arguments and results
 * lose their middle, and the row records how many characters were left out.
 */
import type { ReplyPart } from '@velmora/core/ai-agent/reply/reply-parts';
import type { Site } from '../../../kit/site';

const MOST_KEPT_CHARACTERS = 20_000;

/** Keeps the texts of a reply's tool calls, which its stored parts leave out. */
export function saveToolCalls({ tables }: Site, messageId: string, parts: readonly ReplyPart[]): void {
  for (const part of parts) {
    if (part.type !== 'tool') continue;
    const [given, result] = [withoutMiddle(part.arguments), withoutMiddle(part.result)];
    tables.aiToolCalls.add({
      messageId,
      position: part.position,
      name: part.name,
      label: part.label,
      status: part.status,
      arguments: given.text,
      arguments_omitted: given.omitted,
      result: result.text,
      result_omitted: result.omitted,
    });
  }
}

function withoutMiddle(text: string | null = null): { text: string | null; omitted: number } {
  const omitted = Math.max(0, (text?.length ?? 0) - MOST_KEPT_CHARACTERS);
  if (!text || omitted === 0) return { text, omitted };
  const half = MOST_KEPT_CHARACTERS / 2;
  // With 25,000 characters, the first and last 10,000 stay and `omitted` is 5,000. A cut can split
  // a surrogate pair, so the lone half is removed afterwards; whole pairs don't match `\p{Cs}`
  // under the `u` flag.
  return { text: `${text.slice(0, half)}\n…\n${text.slice(-half)}`.replace(/\p{Cs}/gu, ''), omitted };
}
