import type { Computer, Environment } from '@velmora/core/ai-agent/environments/environment';
import type { Timers } from '@velmora/core/time/timers';
import { readEnvironments } from '@velmora/sync/ai-agent/environment-reads';
import { ENVIRONMENT_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { hasSyncedOnce } from '@velmora/sync/local-chat-store/first-sync';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { createLocalListReader, type LocalListReader } from '../../chat/local-list-reader';

export interface EnvironmentListState extends LocalListReader {
  environments: readonly Environment[];
  computers: readonly Computer[];
  /** False until the first sync. A missing Environment was deleted only if this is true. */
  isKnown: boolean;
}

export type EnvironmentListStore = StoreApi<EnvironmentListState>;

/** The person's Environments and Computers. Both tables are always synced, so no stream is subscribed. */
export function createEnvironmentListStore({ timers }: { timers?: Timers } = {}): EnvironmentListStore {
  return createStore<EnvironmentListState>()((set) => ({
    environments: [],
    computers: [],
    isKnown: false,
    ...createLocalListReader({
      tables: ENVIRONMENT_TABLES,
      timers,
      async read(opened) {
        const read = await readEnvironments(opened.queryBuilder());
        set({ ...read, isKnown: hasSyncedOnce(opened.powerSync()) });
      },
    }),
  }));
}
