import type { Computer, WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import type { Timers } from '@velmora/core/time/timers';
import { readWorkFolders } from '@velmora/sync/ai-agent/work-folder-reads';
import { WORK_FOLDER_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLocalListReader, type LocalListReader } from '../../chat/local-list-reader';

export interface WorkFolderState extends LocalListReader {
  folders: readonly WorkFolder[];
  computers: readonly Computer[];
  /** False until the first sync. A missing Environment was deleted only if this is true. */
  isKnown: boolean;
}

export type WorkFolderStore = StoreApi<WorkFolderState>;

/** The person's Environments and Computers. Both tables are always synced, so no stream is subscribed. */
export function createWorkFolderStore({ timers }: { timers?: Timers } = {}): WorkFolderStore {
  return createStore<WorkFolderState>()((set) => ({
    folders: [],
    computers: [],
    isKnown: false,
    ...createLocalListReader({
      tables: WORK_FOLDER_TABLES,
      timers,
      async read(opened) {
        const read = await readWorkFolders(opened.queryBuilder());
        set({ ...read, isKnown: hasSyncedOnce(opened.powerSync()) });
      },
    }),
  }));
}
