/*
 * Turns short descriptions of chats into the conversation and message rows that a practice site is
 * seeded with. Both tables derive their ids from a chat's position in the arguments, which is what
 * ties a message to its conversation. Times count from one fixed start, so the rows are the same
 * in each run.
 */
import { AI_SENDER_TYPE, USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';

/**
 * `Date.UTC` counts months from 0, so 6 is July.
 */
const START_MS = Date.UTC(2026, 6, 15, 2);

/**
 * Pads to twelve digits to keep the form of a UUID: 12 gives an id that ends in 000000000012.
 */
export const aiConversationIdOf = (number: number) => `c0000000-0000-4000-8000-${String(number).padStart(12, '0')}`;

export interface SavedAiChat {
  title: string;
  /** By turns the person's and the agent's. */
  says?: string[];
  /** Further columns of the conversation's row. */
  row?: Record<string, string | number | null>;
}

/** The practice site's `data` for AI conversations of lin's. The first has the id `aiConversationIdOf(1)`. */
export function aiSiteRows(...chats: SavedAiChat[]) {
  // Conversations pass a negative index and messages a positive one. The second chat is thus dated
  // 01:59:59, one second before the first, and a chat's second message 02:00:01.
  const timeOf = (seconds: number) => new Date(START_MS + seconds * 1000).toISOString();
  return {
    ai_conversations: chats.map(({ title, row }, index) => ({
      id: aiConversationIdOf(index + 1),
      creator_id: 'lin',
      title,
      mode: 'chat',
      visibility: 'private',
      metadata: '{}',
      is_coding: 0,
      is_starred: 0,
      is_archived: 0,
      unread_count: 0,
      created_at: timeOf(-index),
      updated_at: timeOf(-index),
      ...row,
    })),
    ai_messages: chats.flatMap(({ says = [] }, chatIndex) =>
      says.map((content, index) => ({
        id: `message-${chatIndex + 1}-${index + 1}`,
        conversation_id: aiConversationIdOf(chatIndex + 1),
        sender_type: index % 2 === 0 ? USER_PARTICIPANT_TYPE : AI_SENDER_TYPE,
        sender_id: index % 2 === 0 ? 'lin' : null,
        type: 'text',
        content,
        metadata: '{}',
        created_at: timeOf(index),
        updated_at: timeOf(index),
      })),
    ),
  };
}
