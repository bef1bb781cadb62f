import { ownerCopyOver, type OwnerCopy } from './owner-copy';
import {
  answerOf,
  completionOf,
  createWebClientDatabase,
  type WebClientDatabase,
  type WebClientStore,
} from './web-client-database';

/**
 * An `OwnerCopy` in the database, under one key of a store. Tabs share nothing except the database, so the time of the
 * last clear is stored beside the copy. A write that began before that time is dropped, even if it comes from another
 * tab.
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
            // The clock was set back after the clear. With the new time, later writes are accepted again.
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
