import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { onFirstSync } from '@velmora/sync/local-chat-store/first-sync';
import { watchLocalChatTables } from '@velmora/sync/local-chat-store/watch-local-chat-tables';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';

/** Keeps one list in step with the local database. */
export interface LocalListReader {
  /** Settles when the first read has landed, and fails if that read does. */
  start(opened: LocalChatReader): Promise<void>;
  /** No read begins after this. One that is under way still lands. */
  dispose(): void;
}

export interface LocalListReaderParts {
  tables: readonly string[];
  read(opened: LocalChatReader): Promise<void>;
  timers?: Pick<Timers, 'after'>;
}

/** The sync changes rows in bursts. All changes within this time of the first share one read. */
export const READ_AGAIN_AFTER_MS = 80;

export function createLocalListReader(parts: LocalListReaderParts): LocalListReader {
  const { tables, read, timers = systemTimers } = parts;
  let stop = () => {};

  return {
    start: (opened) =>
      new Promise((landed, failed) => {
        stop();
        let report: (error: unknown) => void = failed;
        let cancelTimer: (() => void) | null = null;

        const reads = createOneReadAtATime(async () => {
          await read(opened).then(landed, report);
          report = (error) => console.warn('[sync] a list was not read again:', error);
        });
        const onChange = () => {
          cancelTimer ??= timers.after(READ_AGAIN_AFTER_MS, () => {
            cancelTimer = null;
            reads.ask();
          });
        };
        const database = opened.powerSync();
        const stopWatching = database && watchLocalChatTables(database, { tables, onChange }, timers);
        // The first sync may bring no row at all, and then no table changes.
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
