import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { onFirstSync } from '@velmora/sync/local-chat-store/first-sync';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';

/** Updates a list when the local database changes. */
export interface LocalListReader {
  /** Resolves when the first read has succeeded. Rejects if it fails. */
  start(opened: LocalChatReader): Promise<void>;
  /** After this, no read begins. A running one still ends normally. */
  dispose(): void;
}

export interface LocalListReaderParts {
  tables: readonly string[];
  read(opened: LocalChatReader): Promise<void>;
  /** The time from a change to the read. It can be longer for a list that nobody waits for. */
  waitMs?: number;
  timers?: Pick<Timers, 'after' | 'now'>;
}

/**
 * The sync changes many rows at once. All changes within this time share one read. The database answers one query at a
 * time, so the messages of the open chat are read before the lists, which take longer.
 */
export const READ_AGAIN_AFTER_MS = 200;
/** After a long read, the next one waits this many times as long, so that others get their turn. */
const REST_FACTOR = 5;
const LONGEST_REST_MS = 1500;

export function createLocalListReader(parts: LocalListReaderParts): LocalListReader {
  const { tables, read, waitMs = READ_AGAIN_AFTER_MS, timers = systemTimers } = parts;
  let stop = () => {};

  return {
    start: (opened) =>
      new Promise((succeeded, failed) => {
        stop();
        let report: (error: unknown) => void = failed;
        let cancelTimer: (() => void) | null = null;
        let restsUntil = 0;

        const reads = createOneReadAtATime(async () => {
          const start = timers.now();
          await read(opened).then(succeeded, report);
          const end = timers.now();
          restsUntil = end + REST_FACTOR * (end - start);
          report = (error) => console.warn('[sync] a list was not read again:', error);
        });
        const onChange = () => {
          const restMs = Math.max(waitMs, restsUntil - timers.now());
          cancelTimer ??= timers.after(Math.min(restMs, LONGEST_REST_MS), () => {
            cancelTimer = null;
            reads.ask();
          });
        };
        const database = opened.powerSync();
        const stopWatching = database && watchLocalChatTables(database, { tables, onChange }, timers);
        // If the first sync brings no row, no table changes, so the list is read here.
        const stopWaiting = database && onFirstSync(database, reads.ask);
        stop = () => {
          cancelTimer?.();
          reads.stop();
          stopWatching?.();
          stopWaiting?.();
        };
        reads.ask();
      }),
    dispose: () => stop(),
  };
}
