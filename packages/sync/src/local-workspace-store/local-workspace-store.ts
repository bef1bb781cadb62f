import type {
  AbstractPowerSyncDatabase,
  SyncStream,
  SyncStreamSubscribeOptions,
  SyncStreamSubscription,
} from '@powersync/common';

/** The one database of the person's rows on this device, kept in step with the site. */
export interface WorkspaceDatabase extends Omit<AbstractPowerSyncDatabase, 'syncStream'> {
  syncStream(name: string, parameters?: Record<string, string>): LimitedStream;
}

/**
 * The sync service holds a limited number of subscriptions, and counts each for its time to live after it was let go.
 * So that time is asked for. `subscribeStreams` takes care of the rest.
 */
interface LimitedStream extends Omit<SyncStream, 'subscribe'> {
  subscribe(options: SyncStreamSubscribeOptions & { ttl: number }): Promise<SyncStreamSubscription>;
}

/** This computer's storage cannot be read or written. The next open tries again. */
export class LocalStorageFailed extends Error {
  override readonly name = 'LocalStorageFailed';

  constructor(cause: unknown) {
    super(`The local database could not be opened: ${String(cause)}`, { cause });
  }
}

/**
 * Owns the local database from its build to its close, and the one connection that fills it.
 *
 * Readers wait for `openLocal` or `openFor` alone, never for `connect`: the rows of an earlier visit
 * are on the device already. Whoever needs one person's rows looks at `openedFor` after the open.
 */
export interface LocalWorkspaceStore {
  openLocal(): Promise<WorkspaceDatabase>;
  /** Opens the store for one person; another person's rows are emptied first. */
  openFor(userId: string): Promise<void>;
  /** Connects for the person given, else for the one the store is open for. */
  connect(userId?: string): Promise<void>;
  /** Has the sync fetch a new token, and with it the person's present reach. Never fails. */
  renewAccess(): Promise<void>;
  /** The database held now; opens nothing. */
  powerSync(): WorkspaceDatabase | null;
  openedFor(): string | null;
  /** When the last connect began. */
  connectedAt(): Date | null;
  /** How many times the store was emptied. Work that began at a lower count must store nothing any more. */
  generation(): number;
  /** Names streams to subscribe with every connect. */
  subscribeOnConnect(streams: readonly string[]): void;
  /** Forgets the person and empties the store. */
  clear(): Promise<void>;
  clearAndClose(): Promise<void>;
  /** Stops the sync and deletes every row. */
  empty(): Promise<void>;
}
