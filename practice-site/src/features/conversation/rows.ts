import { safeJsonParse, type Metadata } from '@velmora/core/conversation/metadata';
import type { SyncedRow } from '../../kit/feature';

declare module '../../kit/feature' {
  interface SiteRows {
    platformProfiles: PlatformProfileRow;
  }
}

export type ConversationRow = SyncedRow<'chat_conversations'>;
export type ParticipantRow = SyncedRow<'chat_conversation_participants'>;
export type MessageRow = SyncedRow<'chat_messages'>;
export type ScheduledRow = SyncedRow<'chat_scheduled_messages'>;

/** What the outside platform says when it is asked about a customer. Its id is the conversation's. */
export interface PlatformProfileRow {
  id: string;
  name: string | null;
  pictureFileId: string | null;
  error: { reason: string; message?: string } | null;
}

export const metadataOf = (row: { metadata?: string | null }): Metadata => safeJsonParse(row.metadata) ?? {};

/** The row's `metadata` text with some keys changed. A key that is set to undefined is taken out. */
export const metadataWith = (row: { metadata?: string | null }, changes: Metadata): string =>
  JSON.stringify({ ...metadataOf(row), ...changes });
