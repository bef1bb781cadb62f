/*
 * Supplies the Environments of the page's chat store as synced rows, typed down to the three
 * columns that identify a folder's place.
 */
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { readEnvironments } from '@velmora/sync/ai-agent/environment-reads';
import { ENVIRONMENT_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { createSyncedRows, loadPageChatStore, type SyncedRows } from '../computer-parts/synced-rows';

export type EnvironmentRows = SyncedRows<Pick<Environment, 'computer_id' | 'path' | 'wsl_distribution'>>;

export const ENVIRONMENTS_NOT_READ = '[GoneEnvironments] the Environments were not read';

/**
 * A caller may pass its own loader, as the browser test does to read its device's store.
 */
export const pageEnvironmentRows = (loadStore = loadPageChatStore): EnvironmentRows =>
  createSyncedRows({
    loadStore,
    tables: ENVIRONMENT_TABLES,
    read: async (queries) => (await readEnvironments(queries)).environments,
    failureLine: ENVIRONMENTS_NOT_READ,
  });
