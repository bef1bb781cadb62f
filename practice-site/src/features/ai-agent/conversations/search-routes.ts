/*
 * Searches the message text of a person's own conversations, with one route across conversations
 * and one inside a single conversation. Both use the same matcher, which ignores case. The wide
 * search keeps one hit for each conversation and returns it page by page, and the narrow one
 * returns up to 50 messages.
 */
import { aiConversationEndpoints as endpoints } from '@velmora/core/ai-agent/requests/ai-conversation-endpoints';
import type { SiteTables } from '../../../kit/feature';
import { serve } from '../../../kit/serve';
import type { AiMessageRow } from '../rows';
import { conversationRecord, messageRecord, messagesOf, ownConversation } from './records';

const PAGE_SIZE = 20;
const MOST_MESSAGE_HITS = 50;

export const searchRoutes = [
  serve(endpoints.searchContents, ({ person, query: { query, archived, page } }, { tables }) => {
    // `slice(0, 1)` keeps the newest match, since `matchesIn` puts that first. The hits of the
    // different conversations must then be sorted among themselves. Archived conversations are
    // searched only with `archived=1`, and then no others are.
    const hits = tables.ai_conversations
      .where({ creator_id: person.id })
      .filter((row) => !row.deleted_at && !row.is_coding && Boolean(row.is_archived) === (archived === '1'))
      .flatMap(({ id }) => matchesIn(tables, id, query).slice(0, 1))
      .sort((one, other) => Date.parse(other.created_at ?? '') - Date.parse(one.created_at ?? ''));
    // Pages count from 1: page 2 takes the hits at positions 20 to 39, and its `has_more` is true
    // from 41 hits on.
    return {
      data: hits.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE).map((row) => ({
        conversation: conversationRecord(tables, row.conversation_id!),
        message: { id: row.id, created_at: row.created_at, excerpt: excerptOf(row.content!, query.trim()) },
      })),
      meta: { current_page: page, has_more: hits.length > page * PAGE_SIZE },
    };
  }),

  serve(endpoints.searchMessages, ({ person, params, query }, { tables }) => {
    const { id } = ownConversation(tables, person.id, params.conversationId);
    return { data: matchesIn(tables, id, query.query).slice(0, MOST_MESSAGE_HITS).map(messageRecord) };
  }),
];

/** Returns the matching messages, newest first. A blank search matches none. */
function matchesIn(tables: SiteTables, conversationId: string, query: string): AiMessageRow[] {
  // The filter tests `words` first because every text includes the empty string, so a blank search
  // would otherwise match all messages with content.
  const words = query.trim().toLowerCase();
  return messagesOf(tables, conversationId)
    .filter(({ content }) => words && content?.toLowerCase().includes(words))
    .reverse();
}

function excerptOf(content: string, words: string): string {
  const at = content.toLowerCase().indexOf(words.toLowerCase());
  // Keeps up to 12 characters before the match and 40 after it. A 2-character word at position 30
  // of a 100-character text gives 18 to 72 with an ellipsis on both sides; at position 5 the
  // excerpt starts at 0 without one in front.
  const [start, end] = [Math.max(0, at - 12), at + words.length + 40];
  // If an emoji is cut in half at the start or the end, its other half is removed.
  const middle = content
    .slice(start, end)
    .replace(/\p{Cs}/gu, '')
    .replace(/\s+/g, ' ');
  return `${start > 0 ? '…' : ''}${middle}${end < content.length ? '…' : ''}`;
}
