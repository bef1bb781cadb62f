/*
 * Creates the page's workspace store over a database in the browser. Each database that it builds
 * gets a watch on its open lock, and failed writes are noted with their time in the page's device
 * troubles.
 */
import { createLocalWorkspaceStore } from '../local-workspace-store/create-local-workspace-store';
import { syncTokenEndpoint } from '../local-workspace-store/sync-token';
import { pageFetch, pageSiteAddress, pageTokenSource } from './configured-page';
import { deleteWebDatabaseFile } from './delete-web-database-file';
import { hasWebDatabaseFile } from './has-web-database-file';
import { freeAnOrphanedOpenLock } from './open-lock-watch';
import { pageDeviceTroubles } from './page-device-troubles';
import { webDatabaseBuilder } from './web-database-builder';

const buildDatabase = webDatabaseBuilder({
  storageFailed: () => pageDeviceTroubles.setState({ storageFailedAt: Date.now() }),
});

/** The page's only store. It includes the sync client, so this module should only be loaded when it is needed. */
export const pageLocalWorkspaceStore = createLocalWorkspaceStore({
  build(options) {
    const database = buildDatabase(options);
    // The watch runs beside the open and is not awaited, so `build` can return the database at
    // once. It never rejects, and ends by itself once the open settles.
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
