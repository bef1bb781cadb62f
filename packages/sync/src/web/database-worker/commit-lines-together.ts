import {
  PowerSyncControlCommand,
  rawPowerSyncControl,
  SqliteBucketStorage,
} from '@powersync/shared-internals';
import { ConcurrentSqliteConnection } from '../../../../../node_modules/@powersync/web/lib/db/adapters/wa-sqlite/ConcurrentConnection.js';

/** The commit takes longer the more there are, and a read that comes meanwhile waits for it. */
const MOST_LINES = 20;
/** How long the commit waits for a line that is late. Whoever needs the database meanwhile ends the wait. */
const PAUSE_MS = 500;
/** A line of a few rows is committed at once. So is the one that completes a checkpoint, which holds none. */
const LONG_LINE_BYTES = 4096;

interface SharedCommit {
  takesMore(): boolean;
  add(line: Uint8Array): Promise<string>;
  /** Lets the line that is being written be the last one. */
  finish(): void;
  /** Rejects if the lines were not kept. */
  committed: Promise<void>;
}

/**
 * The sync client commits each line of up to a thousand rows on its own, and as their ids have no order, each commit
 * writes most pages of the indexes again. Here, lines that follow one another share a commit, until anybody else needs
 * the database. A crash loses those that it held, and the client asks for them again.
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
      // What a sync that stops has lost, the next one asks for.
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
