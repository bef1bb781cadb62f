import type { FolderAllowance } from '../approval/tool-approval';
import type { FolderAllowances, WorkFolderView } from './work-folder-view';

export const ALLOWANCE_KEYS = {
  writes: 'allowWrites',
  commands: 'allowCommands',
  recordings: 'allowRecordings',
} as const satisfies Record<FolderAllowance, keyof FolderAllowances>;

/** Permissions that were saved, but have not synced yet. */
export interface SavedAllowancesNote {
  /** The synced row as it was when the switch was pressed. */
  from: WorkFolderView;
  value: FolderAllowances;
}

export function folderAllowancesOf(folder: FolderAllowances | null): FolderAllowances {
  return {
    allowWrites: folder?.allowWrites ?? false,
    allowCommands: folder?.allowCommands ?? false,
    allowRecordings: folder?.allowRecordings ?? false,
  };
}

/** Shows the saved values until the sync catches up, so that a switch does not jump back in between. */
export function shownFolderAllowances(
  folder: WorkFolderView | null,
  saved: SavedAllowancesNote | null,
): FolderAllowances {
  return saved && isAwaitingSync(saved, folder) ? saved.value : folderAllowancesOf(folder);
}

/**
 * True until the synced row has changed after the save. Comparing the permissions alone is not enough: if another
 * device has switched one back meanwhile, the new row has the same permissions as the old one.
 */
export function isAwaitingSync({ from }: SavedAllowancesNote, folder: WorkFolderView | null): boolean {
  return from.id === folder?.id && from.updatedAt === folder.updatedAt && sameAllowances(from, folder);
}

export function sameAllowances(first: FolderAllowances, second: FolderAllowances): boolean {
  return Object.values(ALLOWANCE_KEYS).every((key) => first[key] === second[key]);
}
