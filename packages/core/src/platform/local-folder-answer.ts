/**
 * The reasons why an action in an Environment's folder was refused, on this computer or in the cloud. They are
 * exchanged between different builds, so never change an entry, and only add new ones at the end.
 */
export const LOCAL_FOLDER_REASONS = [
  'not_a_picked_folder',
  'folder_missing',
  'outside_folder',
  'not_found',
  'git_missing',
  'not_a_repository',
  'timed_out',
  'git_failed',
  'bad_branch_name',
  'no_such_branch',
  'branch_exists',
  'empty_message',
  'nothing_to_commit',
  'no_branch',
  'no_remote',
  'no_upstream',
  'unpushed_commits',
  'not_github',
  'folder_working',
  'not_a_folder',
  'not_a_file',
  'too_large',
  'no_such_command',
  'environment_starting',
  'environment_unavailable',
  'no_github_account',
  'github_account_unavailable',
  'wsl_share_folder',
  'unreachable_name',
  'needs_connection',
  'no_sandbox',
  'no_response',
  'changes_differ',
] as const;

export type LocalFolderReason = (typeof LOCAL_FOLDER_REASONS)[number];

export interface LocalFolderRefusal {
  ok: false;
  reason: LocalFolderReason;
  /** An error message from git, from the site or from the main process. */
  message?: string;
  /** The size in bytes of a file that is too large to be shown, and the limit. */
  size?: number;
  most?: number;
}

export type LocalFolderAnswer<Value> = { ok: true; value: Value } | LocalFolderRefusal;
