import type {
  AbstractPowerSyncDatabase,
  SyncStream,
  SyncStreamSubscribeOptions,
  SyncStreamSubscription,
} from '@powersync/common';
import type { SyncStreamName } from './sync-streams';

/** The database with the person's rows on this device, which is synced with the site. */
export interface WorkspaceDatabase extends Omit<AbstractPowerSyncDatabase, 'syncStream'> {
  syncStream(name: string, parameters?: Record<string, string>): LimitedStream;
}

/**
 * The sync service allows a limited number of subscriptions, and counts each of them for its time to live after it
 * has ended. So that time is required here. `subscribeStreams` handles the rest.
 */
interface LimitedStream extends Omit<SyncStream, 'subscribe'> {
  subscribe(options: SyncStreamSubscribeOptions & { ttl: number }): Promise<SyncStreamSubscription>;
}

/** Thrown if this computer's storage cannot be read or written. The next open tries again. */
export class LocalStorageFailed extends Error {
  override readonly name = 'LocalStorageFailed';

  constructor(cause: unknown) {
    super(`The local database could not be opened: ${String(cause)}`, { cause });
  }
}

/**
 * Manages the local database from its creation until it is closed, and the connection that syncs it.
 *
 * Readers only need to wait for `openLocal` or `openFor`, and never for `connect`, because the rows that were synced
 * earlier are already on the device. Code that needs one person's rows must check `openedFor` after the open.
 */
export interface LocalWorkspaceStore {
  openLocal(): Promise<WorkspaceDatabase>;
  /** Opens the store for one person. Rows of another person are deleted first. */
  openFor(userId: string): Promise<void>;
  /** Connects for the given person, or for the one for whom the store is open. */
  connect(userId?: string): Promise<void>;
  /** Makes the sync fetch a new token, which also updates the person's permissions for pages. Never fails. */
  renewAccess(): Promise<void>;
  /** Returns the current database, without opening it. */
  powerSync(): WorkspaceDatabase | null;
  openedFor(): string | null;
  /** When the last connect began. */
  connectedAt(): Date | null;
  /** How often the store was cleared. Work that began before the last time must not store anything any more. */
  generation(): number;
  /** Adds streams that are subscribed with every connect. */
  subscribeOnConnect(streams: readonly SyncStreamName[]): void;
  /** Clears the store, which then belongs to nobody. */
  clear(): Promise<void>;
  clearAndClose(): Promise<void>;
  /** Stops the sync and deletes every row. */
  empty(): Promise<void>;
}
