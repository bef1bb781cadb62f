import { attachmentsOf } from '@velmora/core/conversation/message-attachments';
import { safeJsonParse } from '@velmora/core/conversation/metadata';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { watchLocalChatTables } from './watch-local-chat-tables';

export type MessageTable = 'ai_messages' | 'chat_messages';

export interface AwaitedRow {
  id: string;
  /** Whether to wait for attachments too. The site writes a message's pictures and files after the message itself. */
  needsAttachments: boolean;
}

/**
 * Resolves when every row is in the table, or when `signal` is aborted, and rejects if a read fails. Without a database
 * or without rows to wait for, only `signal` ends the wait, because no row would replace the message that the caller
 * still shows.
 */
export function waitForLocalRows(
  database: Pick<WorkspaceDatabase, 'getAll' | 'onChange'> | null,
  rows: readonly AwaitedRow[],
  table: MessageTable,
  signal: AbortSignal,
): Promise<void> {
  const isHere = () => areRowsSynced(database!, rows, table);
  return waitForTable(rows.length > 0 ? database : null, table, isHere, signal);
}

/** Like `waitForLocalRows`, but resolves when `isDone` returns true. It is asked at once and after each change. */
export function waitForTable(
  database: Pick<WorkspaceDatabase, 'onChange'> | null,
  table: string,
  isDone: () => Promise<boolean>,
  signal: AbortSignal,
): Promise<void> {
  let stopWatching = () => {};
  return new Promise<void>((resolve, reject) => {
    if (signal.aborted) return resolve();
    signal.addEventListener('abort', () => resolve());
    if (!database) return;

    const look = () => {
      isDone().then((done) => done && resolve(), reject);
    };
    stopWatching = watchLocalChatTables(database, { tables: [table], onChange: look });
    look();
  }).finally(() => stopWatching());
}

export async function areRowsSynced(
  database: Pick<WorkspaceDatabase, 'getAll'>,
  rows: readonly AwaitedRow[],
  table: MessageTable,
): Promise<boolean> {
  const found = await database.getAll<{ id: string; metadata: string | null }>(
    `SELECT id, metadata FROM ${table} WHERE id IN (${rows.map(() => '?').join(', ')})`,
    rows.map((row) => row.id),
  );
  return rows.every(({ id, needsAttachments }) =>
    found.some((row) => row.id === id && (!needsAttachments || hasAttachments(row.metadata))),
  );
}

function hasAttachments(metadataText: string | null): boolean {
  const metadata = safeJsonParse(metadataText);
  return attachmentsOf(metadata, 'pics').length + attachmentsOf(metadata, 'files').length > 0;
}
