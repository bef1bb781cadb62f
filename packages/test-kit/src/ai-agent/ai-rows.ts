import { AI_SENDER_TYPE, USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import type { WorkspaceRows } from '@velmora/sync/local-workspace-store/workspace-schema';
import type { RemoteSite } from '../site/remote-site';

// Creates rows for the practice site's tables. A test passes them to `openApp` as `data`, or adds them to
// `site.tables`. They belong to 林怡君, who is signed in unless a test names somebody else.

type Columns<Name extends keyof WorkspaceRows> = Partial<WorkspaceRows[Name]>;

const LONG_AGO = '2026-07-01T02:00:00Z';

export function aiConversationRow(id: string, columns: Columns<'ai_conversations'> = {}) {
  return {
    creator_id: 'lin',
    title: id,
    mode: 'chat',
    visibility: 'private',
    metadata: '{}',
    created_at: LONG_AGO,
    updated_at: LONG_AGO,
    ...columns,
    id,
  };
}

/** A message of the agent, made now unless `columns` say otherwise. */
export function aiMessageRow(id: string, conversation_id: string, columns: Columns<'ai_messages'> = {}) {
  const created_at = new Date().toISOString();
  return {
    conversation_id,
    sender_type: AI_SENDER_TYPE,
    type: 'text',
    content: id,
    metadata: '{}',
    created_at,
    ...columns,
    id,
  };
}

/** Adds a message of the agent as the site does: its conversation counts it as unread. */
export async function saveReply(
  tables: RemoteSite['tables'],
  id: string,
  conversationId: string,
  columns: Columns<'ai_messages'> = {},
) {
  const row = aiMessageRow(id, conversationId, columns);
  const unread = (await tables.ai_conversations.get(conversationId))?.unread_count ?? 0;
  await tables.ai_conversations.patch(conversationId, {
    unread_count: unread + 1,
    last_message_at: row.created_at,
  });
  await tables.ai_messages.put(row);
}

/** A conversation id that is valid in an address. */
export function aiConversationIdOf(number: number): string {
  return `c0000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
}

export interface SavedAiChat {
  title: string;
  /** The texts of the messages, alternately the person's and the agent's. */
  says?: string[];
  row?: Columns<'ai_conversations'>;
}

/** Whole conversations, newest first. The first has the id `aiConversationIdOf(1)`. */
export function aiSiteRows(...chats: SavedAiChat[]) {
  const timeOf = (seconds: number) => new Date(Date.parse(LONG_AGO) + seconds * 1000).toISOString();
  const byThePerson = { sender_type: USER_PARTICIPANT_TYPE, sender_id: 'lin' };
  return {
    ai_conversations: chats.map(({ title, row }, place) =>
      aiConversationRow(aiConversationIdOf(place + 1), {
        title,
        created_at: timeOf(-place),
        updated_at: timeOf(-place),
        ...row,
      }),
    ),
    ai_messages: chats.flatMap(({ says = [] }, place) =>
      says.map((content, index) =>
        aiMessageRow(`message-${place + 1}-${index + 1}`, aiConversationIdOf(place + 1), {
          content,
          created_at: timeOf(index),
          ...(index % 2 === 0 && byThePerson),
        }),
      ),
    ),
  };
}
