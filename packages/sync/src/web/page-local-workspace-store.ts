import { createLocalWorkspaceStore } from '../local-workspace-store/create-local-workspace-store';
import { syncTokenEndpoint } from '../local-workspace-store/sync-token';
import { pageFetch, pageSiteAddress, pageTokenSource } from './configured-page';
import { deleteWebDatabaseFile } from './delete-web-database-file';
import { hasWebDatabaseFile } from './has-web-database-file';
import { freeAnOrphanedOpenLock } from './open-lock-watch';
import { pageDeviceTroubles } from './page-device-troubles';
import { webLocalChatDatabaseBuilder } from './web-database-builder';

const buildDatabase = webLocalChatDatabaseBuilder({
  storageFailed: () => pageDeviceTroubles.setState({ storageFailedAt: Date.now() }),
});

/** The page's one store. It carries the sync client, so load this module on first need alone. */
export const pageLocalWorkspaceStore = createLocalWorkspaceStore({
  build(options) {
    const database = buildDatabase(options);
    void freeAnOrphanedOpenLock(database.waitForReady(), { locks: navigator.locks });
    return database;
  },
  request: (address, options) => pageFetch()(address, options),
  tokens: pageTokenSource,
  tokenEndpoint: () => syncTokenEndpoint(pageSiteAddress()),
  deleteDatabaseFile: deleteWebDatabaseFile,
  hasDatabaseFile: hasWebDatabaseFile,
  troubles: pageDeviceTroubles,
});
