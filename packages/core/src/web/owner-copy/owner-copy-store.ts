import { ownerCopyOver, type OwnerCopy } from './owner-copy';
import {
  answerOf,
  completionOf,
  createWebClientDatabase,
  type WebClientDatabase,
  type WebClientStore,
} from './web-client-database';

/**
 * The owner copy under one key of one store. Tabs share the database and nothing else, so the time of the
 * last clear stands beside the copy: a write that began before it is dropped, whichever tab it comes from.
 */
export function createOwnerCopyStore<Value = unknown>(
  storeName: WebClientStore,
  key = 'current',
  database: WebClientDatabase = createWebClientDatabase(),
  now: () => number = Date.now,
): OwnerCopy<Value> {
  const name = `${storeName}/${key}`;
  const clearedAtKey = `${key}:cleared-at`;
  const begin = async (mode: IDBTransactionMode) => {
    const transaction = (await database.open()).transaction(storeName, mode);
    return { store: transaction.objectStore(storeName), completion: () => completionOf(transaction) };
  };

  return ownerCopyOver<Value>({
    name,
    async read() {
      const { store } = await begin('readonly');
      return answerOf(store.get(key) as IDBRequest<unknown>);
    },

    beginPut() {
      const begunAt = now();
      return async () => {
        const { store, completion } = await begin('readwrite');
        return async (stored) => {
          const clearedAt = await clearTimeIn(store, clearedAtKey);
          const putAt = now();
          if (clearedAt > putAt) {
            // The clock was set back since the clear. From here on a new write counts as later again.
            store.put(putAt, clearedAtKey);
            await completion();
          }
          if (clearedAt >= begunAt || clearedAt > putAt) {
            throw new Error(`The kept ${name} was cleared, maybe in another tab, after this write began.`);
          }
          store.put(stored, key);
          await completion();
        };
      };
    },

    async delete() {
      const askedAt = now();
      const { store, completion } = await begin('readwrite');
      store.put(Math.max(askedAt, await clearTimeIn(store, clearedAtKey)), clearedAtKey);
      store.delete(key);
      await completion();
    },
  });
}

async function clearTimeIn(store: IDBObjectStore, clearedAtKey: string): Promise<number> {
  const clearedAt: unknown = await answerOf(store.get(clearedAtKey) as IDBRequest<unknown>);
  return typeof clearedAt === 'number' ? clearedAt : 0;
}
