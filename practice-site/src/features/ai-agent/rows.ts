import type { ToolCallDetail } from '@velmora/core/ai-agent/reply/tool-call';
import type { SyncedRow } from '../../kit/feature';

declare module '../../kit/feature' {
  interface SiteRows {
    aiToolCalls: ToolCallRow;
    aiRuns: RunRow;
    siteAllowances: SiteAllowanceRow;
    memoryFacts: MemoryFactRow;
  }
}

export type AiConversationRow = SyncedRow<'ai_conversations'>;
export type AiMessageRow = SyncedRow<'ai_messages'>;

/** The texts of one tool call, which are too long to be synced with its message. */
export interface ToolCallRow extends ToolCallDetail {
  id: string;
  messageId: string;
}

/** A running job. If its row still exists when the site starts, the job was interrupted. */
export interface RunRow {
  id: string;
  conversationId: string;
}

/** A website that a person's agents may open without asking. */
export interface SiteAllowanceRow {
  id: string;
  personId: string;
  site: string;
  createdAt: string;
}

/** Something that the agent remembers of a person. */
export interface MemoryFactRow {
  id: string;
  personId: string;
  number: number;
  text: string;
  createdAt: string;
  updatedAt: string;
}
