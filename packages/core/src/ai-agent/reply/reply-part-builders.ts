import { type ReplyPart, toolCallCountOf } from './reply-parts';
import type { ToolCall, ToolResult } from './tool-call';

// Each function returns a new list in which unchanged parts are the same objects as before, so that the screen redraws
// only the part that an event changed.

type Parts = readonly ReplyPart[];

export function withWords(parts: Parts, words: string): ReplyPart[] {
  if (words === '') return [...parts];
  const last = parts.at(-1);
  return last?.type === 'text'
    ? parts.with(-1, { ...last, text: last.text + words })
    : [...withThinkingEnded(parts), { type: 'text', text: words }];
}

/** `phase` is "start", "delta" or "end". Any other value changes nothing. */
export function withThinking(parts: Parts, phase: string, words = ''): ReplyPart[] {
  if (phase === 'start') return [...withThinkingEnded(parts), { type: 'thinking', text: '', live: true }];
  if (phase === 'end') return withThinkingEnded(parts);
  if (phase !== 'delta' || words === '') return [...parts];

  const last = parts.at(-1);
  return last?.type === 'thinking'
    ? parts.with(-1, { ...last, text: last.text + words })
    : [...parts, { type: 'thinking', text: words, live: true }];
}

/** A call without a position gets the next number. */
export function withToolCall(parts: Parts, call: ToolCall): ReplyPart[] {
  const position = call.position ?? toolCallCountOf(parts) + 1;
  return [...parts, { type: 'tool', ...call, position, status: 'running' }];
}

export function withToolResult(parts: Parts, result: ToolResult): ReplyPart[] {
  const index = parts.findIndex((part) => part.type === 'tool' && part.position === result.position);
  const call = parts[index];
  // After an approval, a reply continues with the results of calls that this stream never announced.
  if (call?.type !== 'tool') return [...parts, { type: 'tool', ...result }];
  return parts.with(index, {
    ...call,
    status: result.status,
    ...(result.result !== undefined && { result: result.result }),
  });
}

export function withToolsAsked(parts: Parts, names: readonly string[]): ReplyPart[] {
  return parts.map((part) =>
    part.type === 'tool' && part.status === 'running' && names.includes(part.name)
      ? { ...part, status: 'asked' }
      : part,
  );
}

/** The parts of a reply whose stream has ended. None of them shows a spinner any longer. */
export function withReplyEnded(parts: Parts): ReplyPart[] {
  return withThinkingEnded(parts).map((part) =>
    part.type === 'tool' && part.status === 'running' ? { ...part, status: 'unfinished' } : part,
  );
}

function withThinkingEnded(parts: Parts): ReplyPart[] {
  return parts.map((part) => (part.type === 'thinking' && part.live ? { ...part, live: false } : part));
}
