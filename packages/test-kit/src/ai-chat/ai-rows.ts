import { AI_SENDER_TYPE } from '@velmora/core/conversation/sender-types';
import type { WorkspaceRows } from '@velmora/sync/local-workspace-store/workspace-schema';

// Rows of the practice site's tables, for `data` and `site.tables`. They belong to 林, whom tests sign in as.

type Columns<Name extends keyof WorkspaceRows> = Partial<WorkspaceRows[Name]>;

const LONG_AGO = '2026-07-01T02:00:00Z';

export function aiConversationRow(id: string, columns: Columns<'ai_conversations'> = {}) {
  const times = { created_at: LONG_AGO, updated_at: LONG_AGO };
  return {
    creator_id: 'lin',
    title: id,
    mode: 'chat',
    visibility: 'private',
    metadata: '{}',
    ...times,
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
