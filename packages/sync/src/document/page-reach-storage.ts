import type { Transaction } from '@powersync/common';
import type { PageReach } from '@velmora/core/document/page-reach';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

export interface PageReachRow {
  user_id: string | null;
  answer: string | null;
}

export function readPageReachRow(database: Pick<Transaction, 'getOptional'>): Promise<PageReachRow | null> {
  return database.getOptional<PageReachRow>('SELECT user_id, answer FROM page_reach LIMIT 1');
}

/**
 * Stores which pages the person may open, and with which permission. If nothing has changed, nothing is written, so
 * that watches of the table do not run. `refuse` may throw to prevent the write. It is called directly before the
 * write, because the store may have been cleared while this was waiting.
 */
export async function storePageReach(
  database: Pick<WorkspaceDatabase, 'getOptional' | 'writeTransaction'>,
  userId: string,
  reach: PageReach,
  refuse: () => void = () => {},
): Promise<void> {
  const answer = JSON.stringify(reach);
  const stored = await readPageReachRow(database);
  if (stored?.user_id === userId && stored.answer === answer) return;
  await database.writeTransaction(async (transaction) => {
    refuse();
    await transaction.execute('DELETE FROM page_reach');
    await transaction.execute('INSERT INTO page_reach (id, user_id, answer) VALUES (?, ?, ?)', [
      crypto.randomUUID(),
      userId,
      answer,
    ]);
  });
}
