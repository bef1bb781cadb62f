import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createLocalListReader, type LocalListReaderParts } from '../../chat/local-list-reader';

/** A store that reads from the local database during one visit. It can be started again after `dispose`. */
export interface VisitStore {
  start(reader: LocalChatReader): void;
  dispose(): void;
}

/** Reads at the start and after each change of the tables. The first read is not awaited. */
export function readDuringVisit(
  tables: readonly string[],
  read: (reader: LocalChatReader) => Promise<void>,
  options: Pick<LocalListReaderParts, 'waitMs'> = {},
): VisitStore {
  const reads = createLocalListReader({ tables, read, ...options });
  return {
    start(reader) {
      reads.start(reader).catch((error: unknown) => console.warn('[sync] a list was not read:', error));
    },
    dispose: reads.dispose,
  };
}
