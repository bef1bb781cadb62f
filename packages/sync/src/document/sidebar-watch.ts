import type { SyncStatus } from '@powersync/common';
import { NO_REACH, parsePageReach, type PageReach } from '@velmora/core/document/page-reach';
import { parsedJson } from '@velmora/core/json/parsed-json';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import { readAtEachChange } from '../local-workspace-store/read-at-each-change';
import { hasSyncedOnce } from '../local-chat-store/first-sync';
import { syncedSince } from '../local-workspace-store/synced-since';
import type { WorkspaceRows } from '../local-workspace-store/workspace-schema';
import { readPageReachRow, type PageReachRow } from './page-reach-storage';

export const SIDEBAR_TABLES = ['document_pages', 'document_page_favorites', 'page_reach'];

export const TREE_COLUMNS = [
  'id',
  'parent_id',
  'root_id',
  'share_root_id',
  'inherits',
  'title',
  'slug',
  'position',
  'user_id',
  'owner_id',
  'project_id',
  'public_at',
  'settings',
  'archived_at',
  'created_at',
  'updated_at',
  'deleted_at',
] as const;

export type TreeRow = Pick<WorkspaceRows['document_pages'], (typeof TREE_COLUMNS)[number]>;

export interface SidebarSnapshot {
  rows: readonly TreeRow[];
  favoritePageIds: string[];
  reach: PageReach;
  /** Whether everything was synced since the connection began. Only then is a missing page really deleted. */
  caughtUp: boolean;
}

export interface SidebarWatchState {
  openedFor(): string | null;
  connectedAt(): Date | null;
  isCaughtUp(): boolean;
  markCaughtUp(): void;
}

/** Calls the listener with a snapshot now and after each change. Returns the function that stops it. */
export function watchSidebarOf(
  database: WorkspaceDatabase,
  onSnapshot: (snapshot: SidebarSnapshot) => void,
  state: SidebarWatchState,
  onFailure?: () => void,
): () => void {
  let isUpToDate = false;
  const reads = readAtEachChange(database, {
    tables: SIDEBAR_TABLES,
    read: () => readSidebar(database, state),
    tell: onSnapshot,
    errorText: '[document] the sidebar could not be read:',
    onFailure,
  });
  const checkStatus = (status: SyncStatus) => {
    const before = isUpToDate;
    // After a damaged file was emptied, everything must be synced again.
    isUpToDate = syncedSince(status.lastSyncedAt, state.connectedAt());
    if (before || !isUpToDate) return;
    state.markCaughtUp();
    reads.ask();
  };
  const stopStatus = database.registerListener({ statusChanged: checkStatus });
  // The sync may have been up to date before this watch began, and it may take long until its status changes again.
  checkStatus(database.currentStatus);
  if (!isUpToDate) reads.ask();

  return () => {
    reads.stop();
    stopStatus();
  };
}

async function readSidebar(database: WorkspaceDatabase, state: SidebarWatchState): Promise<SidebarSnapshot> {
  return database.readTransaction(async (transaction) => {
    // Pages may have equal positions. Without the id, a change of one would move it, because the sync replaces changed
    // rows.
    const rows = await transaction.getAll<TreeRow>(
      `SELECT ${TREE_COLUMNS.join(', ')} FROM document_pages
       ORDER BY parent_id IS NULL, parent_id, position, id`,
    );
    const favorites = await transaction.getAll<{ page_id: string }>(
      'SELECT page_id FROM document_page_favorites',
    );
    const reach = await readPageReachRow(transaction);
    return {
      rows,
      favoritePageIds: favorites.map((favorite) => favorite.page_id),
      reach: storedReachOf(reach, state.openedFor()),
      caughtUp: state.isCaughtUp() && hasSyncedOnce(database),
    };
  });
}

function storedReachOf(row: PageReachRow | null, person: string | null): PageReach {
  if (!row || row.user_id !== person || row.answer === null) return NO_REACH;
  return parsePageReach(parsedJson(row.answer)) ?? NO_REACH;
}
