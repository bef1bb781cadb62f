import {
  PowerSyncControlCommand,
  rawPowerSyncControl,
  SqliteBucketStorage,
} from '@powersync/shared-internals';
import { ConcurrentSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/ConcurrentConnection.js';

/** The maximum number of lines from the sync service in one commit. A read must wait for the whole commit. */
const MOST_LINES = 20;
/** How long the commit waits for the next line. If anything else needs the database, the wait ends. */
const PAUSE_MS = 500;
/**
 * A shorter line has only a few rows, and is committed at once. So is the line that completes a checkpoint, which has
 * no rows.
 */
const LONG_LINE_BYTES = 4096;

interface SharedCommit {
  takesMore(): boolean;
  add(line: Uint8Array): Promise<string>;
  /** Commits after the line that is being written. */
  finish(): void;
  /** Rejects if the lines were not stored. */
  committed: Promise<void>;
}

/**
 * The sync client commits each line of up to a thousand rows separately. Because the rows' ids have no order, each
 * commit writes most pages of the indexes again. Here, consecutive lines share a commit, until anything else needs
 * the database. After a crash, uncommitted lines are lost, and the client requests them again.
 */
export function commitLinesTogether(): void {
  const { control } = SqliteBucketStorage.prototype;
  const { acquireConnection } = ConcurrentSqliteConnection.prototype;
  let commit: SharedCommit | null = null;
  let waiting = 0;

  ConcurrentSqliteConnection.prototype.acquireConnection = function (...given) {
    commit?.finish();
    waiting++;
    return acquireConnection.apply(this, given).finally(() => waiting--);
  };

  SqliteBucketStorage.prototype.control = async function (command, payload) {
    const line = payload instanceof Uint8Array && payload.byteLength > LONG_LINE_BYTES ? payload : null;
    if (commit && !(line && waiting === 0 && commit.takesMore())) {
      const { committed, finish } = commit;
      commit = null;
      finish();
      // If the sync was stopped, lost lines are requested by the next sync.
      await (command === PowerSyncControlCommand.STOP ? committed.catch(() => {}) : committed);
    }
    if (!line) return control.call(this, command, payload);
    commit ??= await beginCommit(this);
    return commit.add(line);
  };
}

async function beginCommit(storage: SqliteBucketStorage): Promise<SharedCommit> {
  type Transaction = Parameters<typeof rawPowerSyncControl>[0];
  const begun = Promise.withResolvers<Transaction>();
  const lastLine = Promise.withResolvers<void>();
  const committed = storage.writeTransaction((transaction) => {
    begun.resolve(transaction);
    return lastLine.promise;
  });
  committed.catch(begun.reject);

  const transaction = await begun.promise;
  let lines = 0;
  let isWriting = false;
  let isOver = false;
  let pause: ReturnType<typeof setTimeout>;
  const finish = () => {
    isOver = true;
    if (!isWriting) lastLine.resolve();
  };
  return {
    committed,
    finish,
    takesMore: () => !isOver && lines < MOST_LINES,
    async add(line) {
      clearTimeout(pause);
      lines++;
      isWriting = true;
      try {
        const answer = await rawPowerSyncControl(
          transaction,
          PowerSyncControlCommand.PROCESS_BSON_LINE,
          line,
        );
        isWriting = false;
        if (isOver) lastLine.resolve();
        else pause = setTimeout(finish, PAUSE_MS);
        return answer!;
      } catch (error) {
        isOver = true;
        lastLine.reject(error);
        throw error;
      }
    },
  };
}
