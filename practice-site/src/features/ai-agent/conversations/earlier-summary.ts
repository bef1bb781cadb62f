/*
 * Condenses the older part of a long AI conversation into one stored summary, made of short
 * excerpts from the person's own messages. `summariseIfLong` picks the lines and
 * `saveEarlierSummary` writes them over the summary held so far.
 */
import { isFromAI } from '@velmora/core/conversation/sender-types';
import { cutText } from '@velmora/core/text/cut-text';
import type { Site } from '../../../kit/site';
import type { AiMessageRow } from '../rows';
import { messagesOf } from './records';

/**
 * With 15 messages nothing happens; with 16, the first 10 are covered and the newest 6 stay whole.
 */
const LONG_FROM = 16;
const KEPT_WHOLE = 6;
const MOST_LINES = 8;

/** Once a conversation is long, all but its newest messages are summed up. */
export function summariseIfLong(site: Site, conversationId: string): void {
  const messages = messagesOf(site.tables, conversationId);
  if (messages.length < LONG_FROM) return;
  const covered = messages.slice(0, -KEPT_WHOLE);
  // Replies count as covered but are not quoted. Of the remaining prompts, only the newest 8 get a
  // line.
  const lines = covered
    .filter((message) => !isFromAI(message) && message.content)
    .slice(-MOST_LINES)
    .map(({ content }) => `・${cutText(content!.replace(/\s+/g, ' '), 40, '…')}`);
  saveEarlierSummary(site, conversationId, ['先前談到：', ...lines].join('\n'), covered.at(-1));
}

/** A conversation has at most one summary. */
export function saveEarlierSummary(
  { tables, time }: Site,
  conversationId: string,
  content: string,
  lastCovered: AiMessageRow | undefined,
): void {
  const held = tables.ai_earlier_summaries.find({ conversation_id: conversationId });
  // Spreading the held row keeps its id and creation time, so `put` replaces it instead of adding
  // a second.
  tables.ai_earlier_summaries.put({
    ...(held ?? { id: crypto.randomUUID(), conversation_id: conversationId, created_at: time() }),
    content,
    covered_message_id: lastCovered?.id,
    covered_until: lastCovered?.created_at,
    updated_at: time(),
  });
}
