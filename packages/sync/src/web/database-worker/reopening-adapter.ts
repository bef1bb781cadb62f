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

/** Large pages make a first sync a third shorter. Only a new file takes the size; a written one refuses it. */
const SET_PAGE_SIZE = 'PRAGMA page_size = 32768';
/**
 * Else the words of a deleted row stay in the file until their place is needed: those of a project that the person has
 * left, for one. It makes a write hardly slower; only a table that is emptied at once takes some tenths of a second more.
 */
const OVERWRITE_DELETED = 'PRAGMA secure_delete = ON';
/** The sync client sets this once, at its own start, but it holds for one connection only. */
const SET_RECURSIVE_TRIGGERS = 'PRAGMA recursive_triggers = TRUE';
/** A worker that lived as long did not die of what the sync writes first. */
const STEADY_MS = 60_000;

export interface ReopeningAdapterParts {
  /** Opens a connection after a wait, and calls `died` when its worker dies. */
  open(died: () => void, waitMs: number): WebDBAdapter;
  /** As the sync client takes it. A file that was damaged is empty. */
  schema: string;
  /** Reported as changed after a reopening, since changes in between went unheard. */
  tables: string[];
  /** Called when the database could not be opened again. It goes on trying. */
  storageFailed(): void;
}

interface Connection {
  adapter: WebDBAdapter;
  life: WorkerLife;
  openedAt: number;
  /** Rejects if the file did not open. */
  prepared: Promise<unknown>;
  isPrepared: boolean;
}

type Locked<Result> = (context: LockContext) => Promise<Result>;

/**
 * The connection under the database. When its worker dies it opens another, so that whoever holds the database
 * or watches its tables notices nothing. Reads are sent again; a write that had begun rejects.
 */
export class ReopeningAdapter extends DBAdapter implements WebDBAdapter {
  onReopened = () => {};
  /** Told what the reopened file holds, before anything is read from it. */
  onSyncStatus = (_status: string) => {};
  readonly #parts: ReopeningAdapterParts;
  #connection: Connection;
  #configuration: WebDBAdapterConfiguration | undefined;
  #isClosed = false;
  #failuresInARow = 0;

  constructor(parts: ReopeningAdapterParts) {
    super();
    this.#parts = parts;
    this.#connection = this.#open();
  }

  get name() {
    return this.#connection.adapter.name;
  }

  /** The life of the worker that is in use now. */
  get life() {
    return this.#connection.life;
  }

  readLock<Result>(work: Locked<Result>, options?: DBLockOptions) {
    return this.#lock('readLock', work, options);
  }

  writeLock<Result>(work: Locked<Result>, options?: DBLockOptions) {
    return this.#lock('writeLock', work, options);
  }

  override getAll<Row>(sql: string, parameters?: unknown[]) {
    return againAfterDeath(() => super.getAll<Row>(sql, parameters));
  }

  override getOptional<Row>(sql: string, parameters?: unknown[]) {
    return againAfterDeath(() => super.getOptional<Row>(sql, parameters));
  }

  override get<Row>(sql: string, parameters?: unknown[]) {
    return againAfterDeath(() => super.get<Row>(sql, parameters));
  }

  refreshSchema() {
    return this.#connection.adapter.refreshSchema();
  }

  shareConnection() {
    return this.life.guard(() => this.#connection.adapter.shareConnection());
  }

  /**
   * Kept from the first connection, since one that is still opening has none. It is posted to the worker, which
   * cannot be sent the function that starts it.
   */
  getConfiguration() {
    return (this.#configuration ??= { ...this.#connection.adapter.getConfiguration(), worker: undefined });
  }

  async close() {
    this.#isClosed = true;
    await this.life.guard(async () => this.#connection.adapter.close());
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
    // A written file refuses the first.
    const prepared = Promise.allSettled([
      adapter.execute(SET_PAGE_SIZE),
      adapter.execute(OVERWRITE_DELETED),
      adapter.execute(SET_RECURSIVE_TRIGGERS),
    ]).then(async ([, ...needed]) => {
      const refusal = needed.find((outcome) => outcome.status === 'rejected');
      if (refusal) throw refusal.reason;
      if (!isFirst) await this.#prepareAgain(adapter);
      connection.isPrepared = true;
    });
    const connection: Connection = { adapter, life, openedAt: Date.now(), prepared, isPrepared: false };
    return connection;
  }

  /** The sync client does this once, at its own start. */
  async #prepareAgain(adapter: WebDBAdapter): Promise<void> {
    const { tables, schema } = this.#parts;
    const isThere = await adapter.getOptional('SELECT 1 FROM sqlite_master WHERE name = ?', [tables[0]]);
    if (!isThere) {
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

  /** While the disk is full the file can often be read, but the sync's first write ends the next worker too. */
  #reopen(): void {
    console.warn('[sync] the worker of the local database died; the database is opened anew.');
    const wasSteady = Date.now() - this.#connection.openedAt > STEADY_MS;
    this.#failuresInARow = wasSteady ? 1 : this.#failuresInARow + 1;
    const waitMs = this.#failuresInARow === 1 ? 0 : doublingWaitMs(this.#failuresInARow);
    // One that dies as it opens would be followed by the next at once, for ever.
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

  #lock<Result>(kind: 'readLock' | 'writeLock', work: Locked<Result>, options?: DBLockOptions) {
    let hasBegun = false;
    const lock = () => {
      const { adapter, life, prepared } = this.#connection;
      const guardedWork: Locked<Result> = (context) => {
        hasBegun = true;
        return work(new GuardedContext(context, life));
      };
      return life.guard(() => prepared.then(() => adapter[kind](guardedWork, options)));
    };
    return againAfterDeath(lock, () => !hasBegun && !this.#isClosed);
  }
}

/** Some callers keep a lock open and wait for its statements one by one, so each statement is guarded too. */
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

/** Only once: a query that kills every worker must not be sent for ever. */
async function againAfterDeath<Result>(call: () => Promise<Result>, mayRepeat = () => true): Promise<Result> {
  try {
    return await call();
  } catch (error) {
    if (error instanceof WorkerDied && mayRepeat()) return call();
    throw error;
  }
}
