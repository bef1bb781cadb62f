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
 * Stores the latest reach. An unchanged reach is not written again, so that nothing that watches the table runs.
 * `refuse` may throw to prevent the write. It is called once the write has its turn, since the store may have been
 * emptied while it waited.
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
