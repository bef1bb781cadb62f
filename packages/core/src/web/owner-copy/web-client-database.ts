/** Never change this name or lower the version, because the stored data would be lost. */
export const WEB_CLIENT_DATABASE = 'velmora-web-client';
/** Add new stores at the end of the list, and raise the version. */
export const WEB_CLIENT_DATABASE_VERSION = 4;
export const WEB_CLIENT_DATABASE_STORES = ['tokens', 'start-up', 'sign-in-mark', 'chat-config'] as const;

export type WebClientStore = (typeof WEB_CLIENT_DATABASE_STORES)[number];

export interface WebClientDatabase {
  /** The connection to the database. Opens it if necessary. */
  open(): Promise<IDBDatabase>;
}

/** Another tab has an older version open. Waiting for it could take for ever. */
export class WebClientDatabaseBlocked extends Error {
  override readonly name = 'WebClientDatabaseBlocked';

  constructor() {
    super(`The ${WEB_CLIENT_DATABASE} database is held open by another tab.`);
  }
}

/**
 * Nothing is opened before the first call of `open`, so that a page without a database only fails when it needs one.
 */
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

/** Browsers in which an open is still blocked. Another open would wait behind it without any event. */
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
      // The database may still open later. It is then closed, because nobody waits for it any more.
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
