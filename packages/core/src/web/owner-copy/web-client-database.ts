/** Kept for good: another name or a lower version would lose what a device holds. */
export const WEB_CLIENT_DATABASE = 'velmora-web-client';
/** A new store goes to the end of the list, together with a new version. */
export const WEB_CLIENT_DATABASE_VERSION = 4;
export const WEB_CLIENT_DATABASE_STORES = ['tokens', 'start-up', 'sign-in-mark', 'chat-config'] as const;

export type WebClientStore = (typeof WEB_CLIENT_DATABASE_STORES)[number];

export interface WebClientDatabase {
  /** The one connection of this object, opened when there is none. */
  open(): Promise<IDBDatabase>;
}

/** Another tab holds an older version open. Waiting for it might never end. */
export class WebClientDatabaseBlocked extends Error {
  override readonly name = 'WebClientDatabaseBlocked';

  constructor() {
    super(`The ${WEB_CLIENT_DATABASE} database is held open by another tab.`);
  }
}

/** Does no work before the first open, so a page without a database fails only where it asks for one. */
export function createWebClientDatabase(factory?: IDBFactory): WebClientDatabase {
  let connection: Promise<IDBDatabase> | null = null;

  return {
    open() {
      if (connection) return connection;
      const drop = () => {
        if (connection === opening) connection = null;
      };
      const opening = openDatabase(() => factory ?? indexedDB, drop);
      connection = opening;
      opening.catch(drop);
      return opening;
    },
  };
}

/** The factories in which an open is still blocked. A further open would queue behind it and hear nothing. */
const BLOCKED = new WeakSet<IDBFactory>();

async function openDatabase(factoryOf: () => IDBFactory, onClosed: () => void): Promise<IDBDatabase> {
  const factory = factoryOf();
  if (BLOCKED.has(factory)) throw new WebClientDatabaseBlocked();
  const request = factory.open(WEB_CLIENT_DATABASE, WEB_CLIENT_DATABASE_VERSION);
  request.addEventListener('upgradeneeded', () => {
    const held = request.result.objectStoreNames;
    for (const name of WEB_CLIENT_DATABASE_STORES) {
      if (!held.contains(name)) request.result.createObjectStore(name);
    }
  });
  const blocked = new Promise<never>((_, reject) =>
    request.addEventListener('blocked', () => {
      BLOCKED.add(factory);
      // It may still open later, when nobody waits for it any more.
      void answerOf(request)
        .then(
          (late) => late.close(),
          () => {},
        )
        .finally(() => BLOCKED.delete(factory));
      reject(new WebClientDatabaseBlocked());
    }),
  );

  const database = await Promise.race([answerOf(request), blocked]);
  database.addEventListener('versionchange', () => {
    database.close();
    onClosed();
  });
  database.addEventListener('close', onClosed);
  return database;
}

export function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result));
    request.addEventListener('error', () => reject(asError(request.error)));
  });
}

export function completionOf(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.addEventListener('complete', () => resolve());
    transaction.addEventListener('error', () => reject(asError(transaction.error)));
    transaction.addEventListener('abort', () => reject(asError(transaction.error)));
  });
}

const asError = (error: DOMException | null) => error ?? new Error('The database gave no reason.');
