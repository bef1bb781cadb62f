import {
  SyncStreamConnectionMethod,
  type Schema,
  type SyncOptions,
  type SyncStreamSubscription,
} from '@powersync/common';
import { parsePageReach } from '@velmora/core/document/page-reach';
import { readPageReachRow, storePageReach } from '../document/page-reach-storage';
import type { DeviceTroublesStore } from './device-troubles';
import { followTroublesOf } from './follow-device-troubles';
import { FORMER_DATABASE_FILES, LOCAL_WORKSPACE_DATABASE_FILE } from './database-files';
import {
  LocalStorageFailed,
  type LocalWorkspaceStore,
  type WorkspaceDatabase,
} from './local-workspace-store';
import {
  createSyncTokenConnector,
  type SendRequest,
  type SyncTokenConnector,
  type SyncTokenConnectorParts,
} from './sync-token-connector';
import { WorkspaceSchema } from './workspace-schema';

export interface LocalWorkspaceStoreParts {
  build(options: { schema: Schema; dbFilename: string }): WorkspaceDatabase;
  request: SendRequest;
  /** Called at each connect, like `tokenEndpoint`, so that the store can be created before either is known. */
  tokens(): SyncTokenConnectorParts['source'];
  tokenEndpoint(): string;
  deleteDatabaseFile?(name: string): Promise<void>;
  hasDatabaseFile?(name: string): Promise<boolean>;
  troubles?: DeviceTroublesStore;
}

/**
 * One window fetches the token for all. When it is closed, the sync of the others pauses, and a short delay makes
 * that pause shorter.
 */
const SYNC_OPTIONS: SyncOptions = {
  connectionMethod: SyncStreamConnectionMethod.WEB_SOCKET,
  retryDelayMs: 2000,
};

/** How long the rows of a stream that is part of every connect are kept while the program is not used. */
const NAMED_STREAM_TTL_SECONDS = 24 * 60 * 60;

type Handles = Map<string, SyncStreamSubscription>;

interface ForPerson {
  userId: string;
  done: Promise<void>;
}

/**
 * Overlapping calls share their work: there is only one creation, one open and one connect for a person, and one
 * subscription for a stream. `clearCount` counts how often the store was cleared. If it was cleared during a connect,
 * that connect ends all its subscriptions, so that nothing fills the store again after a sign-out.
 */
export function createLocalWorkspaceStore(parts: LocalWorkspaceStoreParts): LocalWorkspaceStore {
  let db: WorkspaceDatabase | null = null;
  let building: Promise<WorkspaceDatabase> | null = null;
  let formerFilesDeleted: Promise<void> | null = null;
  let opening: ForPerson | null = null;
  let openedForId: string | null = null;
  let connectedFor: string | null = null;
  let connecting: ForPerson | null = null;
  let connection: { connector: SyncTokenConnector; options: SyncOptions } | null = null;
  let connectStart: Date | null = null;
  let handles: Handles = new Map();
  let clearCount = 0;
  /** Settles when no clearing is running. An open must wait for it before it reads anything. */
  let emptying: Promise<unknown> = Promise.resolve();
  let closing: Promise<void> = Promise.resolve();
  const streams = new Set<string>();
  const subscribing = new Set<string>();

  const store: LocalWorkspaceStore = {
    openLocal() {
      building ??= build().catch((error: unknown) => {
        building = null;
        throw error;
      });
      return building;
    },

    openFor(userId) {
      return openingFor(userId).done;
    },

    async connect(userId) {
      const person = userId ?? openedForId;
      if (person === null)
        throw new Error('The Local Workspace Store is open for no person, so it can not connect.');
      if (person === '') return;

      const open = openingFor(person);
      await open.done;
      if (opening !== open) return;
      if (connectedFor === person) return subscribeMissing();
      if (connecting?.userId !== person) {
        const started: ForPerson = {
          userId: person,
          done: connectFor(person).finally(() => {
            if (connecting === started) connecting = null;
          }),
        };
        connecting = started;
      }
      return connecting.done;
    },

    async renewAccess() {
      if (!db || connectedFor === null || !connection) return;
      try {
        await db.connect(connection.connector, connection.options);
      } catch (error) {
        console.warn('[sync] the Local Workspace Store did not renew its access:', error);
      }
    },

    powerSync: () => db,
    openedFor: () => openedForId,
    connectedAt: () => connectStart,
    generation: () => clearCount,

    subscribeOnConnect(names) {
      for (const name of names) streams.add(name);
      void subscribeMissing();
    },

    clear() {
      opening = null;
      openedForId = null;
      return store.empty();
    },

    clearAndClose() {
      closing = closing
        .catch(() => {})
        .then(async () => {
          const database = await building?.catch(() => null);
          await store.clear();
          if (!database || db !== database) return;
          db = null;
          building = null;
          await database.close();
        });
      return closing;
    },

    empty() {
      clearCount++;
      const done = emptyDatabase();
      emptying = Promise.allSettled([emptying, done]);
      return done;
    },
  };

  async function build(): Promise<WorkspaceDatabase> {
    db = await buildOpened();
    return db;
  }

  async function buildOpened(): Promise<WorkspaceDatabase> {
    await deleteFormerFiles();
    const database = parts.build({
      schema: WorkspaceSchema,
      dbFilename: LOCAL_WORKSPACE_DATABASE_FILE,
    });
    try {
      await database.init();
    } catch (error) {
      parts.troubles?.setState({ storageFailedAt: Date.now() });
      throw new LocalStorageFailed(error);
    }
    if (parts.troubles) followTroublesOf(database, parts.troubles);
    return database;
  }

  function deleteFormerFiles(): Promise<void> {
    formerFilesDeleted ??= (async () => {
      for (const name of FORMER_DATABASE_FILES) {
        try {
          await parts.deleteDatabaseFile?.(name);
        } catch (error) {
          console.warn(`[sync] the former database file ${name} was not deleted:`, error);
        }
      }
    })();
    return formerFilesDeleted;
  }

  function openingFor(userId: string): ForPerson {
    if (opening?.userId === userId) return opening;
    const open: ForPerson = {
      userId,
      done: openForPerson(userId, () => opening === open).catch((error: unknown) => {
        if (opening === open) opening = null;
        throw error;
      }),
    };
    opening = open;
    return open;
  }

  async function openForPerson(userId: string, isCurrent: () => boolean): Promise<void> {
    await emptying;
    const database = await store.openLocal();
    const holdsAnother = await holdsRowsOfAnother(database, userId);
    if (!isCurrent()) return;
    if (holdsAnother) await store.empty();
    if (isCurrent()) openedForId = userId;
  }

  /**
   * Whether the store has rows of another person. A person's permissions for pages are stored before any of their
   * pages are synced. So pages without stored permissions come from a store that was not cleared. The result is also
   * true if this page has opened or connected the store for anybody else: some rows do not say to whom they belong,
   * and others may still arrive.
   */
  async function holdsRowsOfAnother(database: WorkspaceDatabase, userId: string): Promise<boolean> {
    const others = [openedForId, connectedFor, connecting?.userId];
    if (others.some((other) => other != null && other !== userId)) return true;
    if (await isHalfWiped(database)) return true;
    const reach = await readPageReachRow(database);
    if (reach) return reach.user_id !== userId;
    return (await database.getOptional('SELECT id FROM document_pages LIMIT 1')) !== null;
  }

  async function connectFor(userId: string): Promise<void> {
    const generation = clearCount;
    const wasCleared = () => clearCount !== generation;
    const throwIfCleared = () => {
      if (wasCleared()) throw new Error('The Local Workspace Store was emptied during the token fetch.');
    };
    await emptying;
    const database = await store.openLocal();
    const source = parts.tokens();
    if (wasCleared()) return;

    const named = new Set(streams);
    const newHandles = await subscribeAll(database, named);
    if (wasCleared()) return unsubscribeAll(newHandles);
    unsubscribeAll(handles);
    handles = newHandles;
    connectStart = new Date();

    try {
      const connector = createSyncTokenConnector({
        tokenEndpoint: parts.tokenEndpoint(),
        source,
        request: parts.request,
        readers: [
          async (answer) => {
            throwIfCleared();
            const reach = parsePageReach(answer.reach);
            if (!reach) throw new Error('The Sync Token answer has a wrong reach.');
            await storePageReach(database, userId, reach, throwIfCleared);
          },
        ],
      });
      connection = { connector, options: SYNC_OPTIONS };
      await database.connect(connector, SYNC_OPTIONS);
    } catch (error) {
      unsubscribeAll(newHandles);
      if (wasCleared()) return;
      unsubscribeAll(handles);
      connection = null;
      connectStart = null;
      throw error;
    }
    if (wasCleared()) return;
    connectedFor = userId;
    void subscribeMissing(named);
  }

  async function subscribeAll(database: WorkspaceDatabase, names: Iterable<string>): Promise<Handles> {
    const newHandles: Handles = new Map();
    await Promise.all(
      [...names].map(async (name) => {
        const handle = await subscribe(database, name);
        if (handle) newHandles.set(name, handle);
      }),
    );
    return newHandles;
  }

  async function subscribe(
    database: WorkspaceDatabase,
    name: string,
  ): Promise<SyncStreamSubscription | null> {
    try {
      return await database.syncStream(name).subscribe({ ttl: NAMED_STREAM_TTL_SECONDS });
    } catch (error) {
      console.warn(`[sync] the stream ${name} was not subscribed:`, error);
      return null;
    }
  }

  /** Subscribes the streams that were added since the connect, and those that failed then. */
  async function subscribeMissing(except: ReadonlySet<string> = new Set()): Promise<void> {
    const database = db;
    if (!database || connectedFor === null) return;
    const generation = clearCount;
    const missing = [...streams].filter(
      (name) => !except.has(name) && !handles.has(name) && !subscribing.has(name),
    );
    await Promise.all(
      missing.map(async (name) => {
        subscribing.add(name);
        const handle = await subscribe(database, name);
        subscribing.delete(name);
        if (!handle) return;
        if (clearCount !== generation || handles.has(name)) handle.unsubscribe();
        else handles.set(name, handle);
      }),
    );
  }

  async function emptyDatabase(): Promise<void> {
    if (db) {
      unsubscribeAll(handles);
      connectedFor = null;
      connecting = null;
      connection = null;
      connectStart = null;
      return wipe(db);
    }
    const built = await building?.catch(() => null);
    if (built) return wipe(built);
    // This page has never opened the store, but its file may still exist on the device. Creating the database only to
    // clear it would delay a person's first sign-in for seconds.
    await deleteFormerFiles();
    if ((await parts.hasDatabaseFile?.(LOCAL_WORKSPACE_DATABASE_FILE)) === false) return;
    const database = await buildOpened();
    await wipe(database);
    await database.close();
  }

  return store;
}

/**
 * Overwriting the deleted rows of a large workspace would take many seconds, so that is turned off. VACUUM then leaves
 * them out of the file. Until it has succeeded, they can still be read there, so the file is marked.
 */
async function wipe(database: WorkspaceDatabase): Promise<void> {
  await database.execute('PRAGMA user_version = 1');
  await database.execute('PRAGMA secure_delete = OFF');
  try {
    await database.disconnectAndClear();
    await database.execute('VACUUM');
  } finally {
    await database.execute('PRAGMA secure_delete = ON');
  }
  await database.execute('PRAGMA user_version = 0');
}

/** Whether the program was closed, or the disk was full, before a clearing had ended. */
async function isHalfWiped(database: WorkspaceDatabase): Promise<boolean> {
  const mark = await database.getOptional<{ user_version: number }>('PRAGMA user_version');
  return mark?.user_version === 1;
}

function unsubscribeAll(handles: Handles): void {
  for (const handle of handles.values()) handle.unsubscribe();
  handles.clear();
}
