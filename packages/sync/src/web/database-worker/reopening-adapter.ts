import {
  DBAdapter,
  LockContext,
  type DBLockOptions,
  type WebDBAdapter,
  type WebDBAdapterConfiguration,
} from '@powersync/web';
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

export interface ReopeningAdapterParts {
  /** Opens a connection, and calls `died` when its worker dies. */
  open(died: () => void): WebDBAdapter;
  /** Reported as changed after a reopening, since changes in between went unheard. */
  tables: string[];
}

interface Connection {
  adapter: WebDBAdapter;
  life: WorkerLife;
  prepared: Promise<unknown>;
}

type Locked<Result> = (context: LockContext) => Promise<Result>;

/**
 * The connection under the database. When its worker dies it opens another, so that whoever holds the database
 * or watches its tables notices nothing. Reads are sent again; a write that had begun rejects.
 */
export class ReopeningAdapter extends DBAdapter implements WebDBAdapter {
  onReopened = () => {};
  readonly #parts: ReopeningAdapterParts;
  #connection: Connection;
  #configuration: WebDBAdapterConfiguration | undefined;
  #isClosed = false;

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

  #open(): Connection {
    const life = createWorkerLife();
    const adapter = this.#parts.open(() => {
      if (!this.#isClosed) this.#reopen();
      life.end();
    });
    adapter.registerListener({
      tablesUpdated: (update) => this.iterateListeners((listener) => listener.tablesUpdated?.(update)),
    });
    // If the file did not open at all, the first query tells why.
    const prepared = Promise.allSettled([
      adapter.execute(SET_PAGE_SIZE),
      adapter.execute(OVERWRITE_DELETED),
      adapter.execute(SET_RECURSIVE_TRIGGERS),
    ]);
    return { adapter, life, prepared };
  }

  #reopen(): void {
    console.warn('[sync] the worker of the local database died; the database is opened anew.');
    this.#connection = this.#open();
    const { tables } = this.#parts;
    this.iterateListeners((listener) => listener.tablesUpdated?.({ tables }));
    this.onReopened();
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
