import { createOneReadAtATime, type OneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import type { LocalChatReader } from './local-chat-reader';
import { watchLocalChatTables } from './watch-local-chat-tables';

export interface TableFollow {
  tables: readonly string[];
  read(isStopped: () => boolean): Promise<void>;
  /** Logged if a read fails. The next change reads again. */
  errorText: string;
}

/** Reads now and after each change of the tables, one read at a time. */
export function followTables(
  reader: LocalChatReader,
  { tables, read, errorText }: TableFollow,
): OneReadAtATime {
  const reads = createOneReadAtATime((isStopped) =>
    read(isStopped).catch((error: unknown) => console.warn(errorText, error)),
  );
  const database = reader.powerSync();
  const stopWatching = database && watchLocalChatTables(database, { tables, onChange: reads.ask });
  reads.ask();

  return {
    ask: reads.ask,
    stop() {
      reads.stop();
      stopWatching?.();
    },
  };
}
