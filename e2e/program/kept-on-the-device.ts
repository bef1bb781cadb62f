import type { Page } from 'playwright-core';

/**
 * Returns everything that the page has stored on the device, as text that can be searched. The keys say where each
 * value is stored.
 */
export function readEveryStore(page: Page): Promise<Record<string, string>> {
  return page.evaluate(async () => {
    const found: Record<string, string> = {};
    const answered = <Answer>(request: IDBRequest<Answer>) =>
      new Promise<Answer>((resolve, reject) => {
        request.addEventListener('success', () => resolve(request.result));
        request.addEventListener('error', () => reject(new Error(request.error?.message)));
      });
    const textOf = (value: unknown): string => {
      if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) return new TextDecoder().decode(value);
      if (typeof value !== 'object' || value === null) return String(value);
      return Object.entries(value)
        .map(([key, part]) => `${key}: ${textOf(part)}`)
        .join(', ');
    };

    for (const [name, storage] of Object.entries({ localStorage, sessionStorage })) {
      for (const key of Object.keys(storage)) found[`${name}/${key}`] = storage.getItem(key) ?? '';
    }
    for (const name of await caches.keys()) {
      const cache = await caches.open(name);
      for (const request of await cache.keys()) found[`caches/${name}/${request.url}`] = 'kept';
    }
    for (const { name } of await indexedDB.databases()) {
      const database = await answered(indexedDB.open(name!));
      for (const store of database.objectStoreNames) {
        const rows = database.transaction(store).objectStore(store);
        const [keys, values] = await Promise.all([answered(rows.getAllKeys()), answered(rows.getAll())]);
        keys.forEach((key, at) => (found[`${name}/${store}/${textOf(key)}`] = textOf(values[at])));
      }
      database.close();
    }
    const files = await navigator.storage.getDirectory();
    for await (const name of (files as unknown as { keys(): AsyncIterable<string> }).keys()) {
      found[`files/${name}`] = 'kept';
    }
    return found;
  });
}
