import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import { readWorkFolders } from '@velmora/sync/ai-agent/work-folder-reads';
import { WORK_FOLDER_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createSyncedRows, loadPageChatStore, type SyncedRows } from '../computer-parts/synced-rows';

export type EnvironmentRows = SyncedRows<Pick<WorkFolder, 'computer_id' | 'path' | 'wsl_distribution'>>;

export const ENVIRONMENTS_NOT_READ = '[GoneEnvironments] the Environments were not read';

export const pageEnvironmentRows = (loadStore = loadPageChatStore): EnvironmentRows =>
  createSyncedRows({
    loadStore,
    tables: WORK_FOLDER_TABLES,
    read: async (queries) => (await readWorkFolders(queries)).folders,
    failureLine: ENVIRONMENTS_NOT_READ,
  });
