/*
 * Ties each kind of allowance to its field in a view, and picks those fields out of an object.
 */
import type { FolderAllowance } from '../approval/tool-approval';
import type { FolderAllowances } from './environment-view';

export const ALLOWANCE_KEYS = {
  writes: 'allowWrites',
  commands: 'allowCommands',
  recordings: 'allowRecordings',
} as const satisfies Record<FolderAllowance, keyof FolderAllowances>;

/**
 * Builds a new object, so other fields of a passed view are dropped.
 */
export const folderAllowancesOf = ({
  allowWrites,
  allowCommands,
  allowRecordings,
}: FolderAllowances): FolderAllowances => ({ allowWrites, allowCommands, allowRecordings });
