import { SyncStatusSnapshot } from '@powersync/shared-internals';
import { WebPowerSyncDatabase, type WebPowerSyncDatabaseOptions } from '@powersync/web';
import type { ReopeningAdapter } from './reopening-adapter';
import { WorkerDied } from './worker-life';

type Connect = Parameters<WebPowerSyncDatabase['connect']>;

/**
 * A database that continues to work when its shared worker ends. The worker runs in the process of the window that
 * started it, so it ends when that window's page crashes. The sync runs in the worker too, and is then connected
 * again with its streams.
 */
export class ReopeningDatabase extends WebPowerSyncDatabase {
  #wanted: Connect | null = null;

  constructor(options: WebPowerSyncDatabaseOptions & { opened: ReopeningAdapter }) {
    super(options);
    // After a damaged file was emptied, its empty tables must not count as the state of the site.
    options.opened.onSyncStatus = (status) => {
      this.currentStatus = new SyncStatusSnapshot(JSON.parse(status), this.currentStatus.jsState);
      this.iterateListeners((listener) => listener.statusChanged?.(this.currentStatus));
    };
    options.opened.onReopened = () => {
      void this.#subscribeMissing().finally(() => {
        if (this.#wanted) void this.connect(...this.#wanted);
      });
    };
  }

  /** The subscriptions of the windows were stored in the file, so they are lost when it was emptied. */
  async #subscribeMissing(): Promise<void> {
    try {
      for (const { name, params } of this.connectionManager.activeStreams) {
        if (this.currentStatus.forStream({ name, parameters: params })) continue;
        (await this.syncStream(name, params ?? undefined).subscribe()).unsubscribe();
      }
    } catch (error) {
      console.warn('[sync] a stream was not subscribed again:', error);
    }
  }

  /** The base class reads the adapter's configuration, which only exists when the file is open. */
  override async _initialize() {
    try {
      await this.database.get('SELECT 1');
      await super._initialize();
    } catch (error) {
      // If the database could not be opened, the caller creates another one, so this one must not continue to try.
      (this.database as ReopeningAdapter).close().catch(() => {});
      throw error;
    }
  }

  override connect(...wanted: Connect) {
    this.#wanted = wanted;
    return super.connect(...wanted);
  }

  override disconnect() {
    this.#wanted = null;
    return super.disconnect();
  }

  /** A new connect first ends the old sync, and would wait for ever for the ended worker to confirm that. */
  protected override generateSyncStreamImplementation(
    ...given: Parameters<WebPowerSyncDatabase['generateSyncStreamImplementation']>
  ) {
    const sync = super.generateSyncStreamImplementation(...given);
    const { life } = this.database as ReopeningAdapter;
    const untilDeath =
      <Given extends unknown[]>(call: (...given: Given) => void | Promise<void>) =>
      (...passed: Given) =>
        life
          .guard(async () => call(...passed))
          .catch((error: unknown) => {
            if (!(error instanceof WorkerDied)) throw error;
          });
    sync.waitForReady = untilDeath(sync.waitForReady.bind(sync));
    sync.connect = untilDeath(sync.connect.bind(sync));
    sync.disconnect = untilDeath(sync.disconnect.bind(sync));
    sync.dispose = untilDeath(sync.dispose.bind(sync));
    return sync;
  }
}
