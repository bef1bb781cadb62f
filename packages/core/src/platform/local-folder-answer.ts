/**
 * Why a step in an environment's folder was not done, on this computer or in the cloud. Builds of
 * different ages name them to one another: only ever add to the list, at its end.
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
] as const;

export type LocalFolderReason = (typeof LOCAL_FOLDER_REASONS)[number];

export interface LocalFolderRefusal {
  ok: false;
  reason: LocalFolderReason;
  /** Git's own words, the site's sentence, or a closer one of the main process. */
  message?: string;
  /** Of a file that is too large to show: its bytes, and the most that are shown. */
  size?: number;
  most?: number;
}

export type LocalFolderAnswer<Value> = { ok: true; value: Value } | LocalFolderRefusal;
