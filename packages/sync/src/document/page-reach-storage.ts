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
 * Keeps the latest reach. A reach that changes nothing writes nothing, so no watch of it wakes. `refuse` may
 * fail the write at its turn, for which it can wait behind an emptying.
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
