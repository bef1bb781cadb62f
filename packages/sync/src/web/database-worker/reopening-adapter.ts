import {
  DBAdapter,
  LockContext,
  type DBLockOptions,
  type WebDBAdapter,
  type WebDBAdapterConfiguration,
} from '@powersync/web';
import { doublingWaitMs } from '@velmora/core/time/doubling-wait';
import { systemTimers } from '@velmora/core/time/timers';
import { createWorkerLife, WorkerDied, type WorkerLife } from './worker-life';

/** Large pages make a first sync a third faster. The size can only be set for a new file. */
const SET_PAGE_SIZE = 'PRAGMA page_size = 32768';
/**
 * Otherwise, the text of a deleted row stays in the file until its space is reused, for example the rows of a project
 * that the person has left. Writing becomes hardly slower; only clearing a whole table takes some tenths of a second
 * more.
 */
const OVERWRITE_DELETED = 'PRAGMA secure_delete = ON';
/** The sync client sets this once, when it starts, but it is only valid for one connection. */
const SET_RECURSIVE_TRIGGERS = 'PRAGMA recursive_triggers = TRUE';
/** If a worker has lived this long, it did not end because of the first writes of the sync. */
const STEADY_MS = 60_000;

export interface ReopeningAdapterParts {
  /** Opens a connection after a wait, and calls `died` when its worker has ended. */
  open(died: () => void, waitMs: number): WebDBAdapter;
  /** The schema in the format of the sync client. A file that was damaged is empty. */
  schema: string;
  /**
   * These tables are reported as changed after the database was opened again, because changes in between were missed.
   */
  tables: string[];
  /** Called when the database could not be opened again. Further tries follow. */
  storageFailed(): void;
}

interface Connection {
  adapter: WebDBAdapter;
  life: WorkerLife;
  openedAt: number;
  /** Rejects if the file could not be opened. */
  prepared: Promise<unknown>;
  isPrepared: boolean;
}

type WorkInLock<Result> = (context: LockContext) => Promise<Result>;

/**
 * The connection of the database to its worker. When the worker ends, this opens another one, so that users of the
 * database and watches of its tables do not notice it. Single reads are repeated, and a write or a transaction that had
 * begun rejects.
 */
export class ReopeningAdapter extends DBAdapter implements WebDBAdapter {
  onReopened = () => {};
  /** Called with the sync status of the file that was opened again, before anything is read from it. */
  onSyncStatus = (_status: string) => {};
  readonly #parts: ReopeningAdapterParts;
  #connection: Connection;
  #openedLife: WorkerLife;
  #configuration: WebDBAdapterConfiguration | undefined;
  #isClosed = false;
  #failuresInARow = 0;

  constructor(parts: ReopeningAdapterParts) {
    super();
    this.#parts = parts;
    this.#connection = this.#open();
    this.#openedLife = this.#connection.life;
  }

  get name() {
    return this.#connection.adapter.name;
  }

  /** The lifetime of the worker that was opened last. While the next one is being opened, it has already ended. */
  get life() {
    return this.#openedLife;
  }

  readLock<Result>(work: WorkInLock<Result>, options?: DBLockOptions) {
    return this.#lock('readLock', work, options);
  }

  writeLock<Result>(work: WorkInLock<Result>, options?: DBLockOptions) {
    return this.#lock('writeLock', work, options);
  }

  override getAll<Row>(sql: string, parameters?: unknown[]) {
    return retryAfterWorkerDeath(() => super.getAll<Row>(sql, parameters));
  }

  override getOptional<Row>(sql: string, parameters?: unknown[]) {
    return retryAfterWorkerDeath(() => super.getOptional<Row>(sql, parameters));
  }

  override get<Row>(sql: string, parameters?: unknown[]) {
    return retryAfterWorkerDeath(() => super.get<Row>(sql, parameters));
  }

  refreshSchema() {
    return this.#connection.adapter.refreshSchema();
  }

  shareConnection() {
    const { adapter, life } = this.#connection;
    return life.guard(() => adapter.shareConnection());
  }

  /**
   * Stored from the first connection, because one that is still being opened has none. It is sent to the worker, so
   * the function that starts the worker cannot be a part of it.
   */
  getConfiguration() {
    return (this.#configuration ??= { ...this.#connection.adapter.getConfiguration(), worker: undefined });
  }

  async close() {
    this.#isClosed = true;
    const { adapter, life } = this.#connection;
    await life.guard(async () => adapter.close());
  }

  #open({ waitMs = 0, isFirst = true } = {}): Connection {
    const life = createWorkerLife();
    const adapter = this.#parts.open(() => {
      const isInUse = this.#connection === connection && !this.#isClosed;
      if (isInUse) this.#reopen();
      life.end();
    }, waitMs);
    adapter.registerListener({
      tablesUpdated: (update) => this.iterateListeners((listener) => listener.tablesUpdated?.(update)),
    });
    // An existing file refuses the first of these settings.
    const prepared = Promise.allSettled([
      adapter.execute(SET_PAGE_SIZE),
      adapter.execute(OVERWRITE_DELETED),
      adapter.execute(SET_RECURSIVE_TRIGGERS),
    ]).then(async ([, ...needed]) => {
      const refusal = needed.find((outcome) => outcome.status === 'rejected');
      if (refusal) throw refusal.reason;
      if (!isFirst) await this.#prepareAgain(adapter);
      connection.isPrepared = true;
      this.#openedLife = life;
    });
    const connection: Connection = { adapter, life, openedAt: Date.now(), prepared, isPrepared: false };
    return connection;
  }

  /**
   * Creates the tables if the file is empty, and reports its sync status. The sync client itself only does so when it
   * starts.
   */
  async #prepareAgain(adapter: WebDBAdapter): Promise<void> {
    const { tables, schema } = this.#parts;
    const hasTables = await adapter.getOptional('SELECT 1 FROM sqlite_master WHERE name = ?', [tables[0]]);
    if (!hasTables) {
      await adapter.writeTransaction((transaction) =>
        transaction.execute('SELECT powersync_replace_schema(?)', [schema]),
      );
      await adapter.refreshSchema();
    }
    const { status } = await adapter.get<{ status: string }>(
      'SELECT powersync_offline_sync_status() AS status',
    );
    this.onSyncStatus(status);
  }

  /**
   * While the disk is full, the file can often be read, but the first write of the sync ends the next worker too. So
   * the sync only connects again after a wait.
   */
  #reopen(): void {
    console.warn('[sync] the worker of the local database died; the database is opened anew.');
    const wasSteady = Date.now() - this.#connection.openedAt > STEADY_MS;
    this.#failuresInARow = wasSteady ? 1 : this.#failuresInARow + 1;
    const waitMs = this.#failuresInARow === 1 ? 0 : doublingWaitMs(this.#failuresInARow);
    // Without a wait, a worker that ends while it is opened would be replaced by the next one at once, for ever.
    const connection = this.#open({ waitMs: this.#connection.isPrepared ? 0 : waitMs, isFirst: false });
    this.#connection = connection;

    const afterAWait = (work: () => void) =>
      systemTimers.after(waitMs, () => {
        if (this.#connection === connection && !this.#isClosed) work();
      });
    connection.prepared.then(
      () => {
        const { tables } = this.#parts;
        this.iterateListeners((listener) => listener.tablesUpdated?.({ tables }));
        afterAWait(() => this.onReopened());
      },
      () => {
        this.#parts.storageFailed();
        afterAWait(() => this.#reopen());
      },
    );
  }

  #lock<Result>(kind: 'readLock' | 'writeLock', work: WorkInLock<Result>, options?: DBLockOptions) {
    let hasBegun = false;
    const lock = () => {
      const { adapter, life, prepared } = this.#connection;
      const guardedWork: WorkInLock<Result> = (context) => {
        hasBegun = true;
        return work(new GuardedContext(context, life));
      };
      return life.guard(() => prepared.then(() => adapter[kind](guardedWork, options)));
    };
    return retryAfterWorkerDeath(lock, () => !hasBegun && !this.#isClosed);
  }
}

/**
 * Some callers keep a lock open and wait for its statements one by one, so each statement needs this protection too.
 */
class GuardedContext extends LockContext {
  readonly #context: LockContext;
  readonly #life: WorkerLife;

  constructor(context: LockContext, life: WorkerLife) {
    super();
    this.#context = context;
    this.#life = life;
  }

  executeRaw(sql: string, parameters?: unknown[]) {
    return this.#life.guard(() => this.#context.executeRaw(sql, parameters));
  }

  override executeBatch(sql: string, parameters?: unknown[][]) {
    return this.#life.guard(() => this.#context.executeBatch(sql, parameters));
  }
}

/** Only repeated once, because a query that ends every worker must not be sent for ever. */
async function retryAfterWorkerDeath<Result>(
  call: () => Promise<Result>,
  mayRepeat = () => true,
): Promise<Result> {
  try {
    return await call();
  } catch (error) {
    if (error instanceof WorkerDied && mayRepeat()) return call();
    throw error;
  }
}
