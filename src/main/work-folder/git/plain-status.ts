/**
 * Without this option, git would look at a submodule's own files and run the filters that the submodule's settings
 * name.
 */
export const SUBMODULES_BY_COMMIT = '--ignore-submodules=dirty';

export const PLAIN_STATUS = ['status', '--porcelain=v1', '-z', '--untracked-files=all', SUBMODULES_BY_COMMIT];

/** Lists only changes to files that git tracks, and a renamed file as two changes. */
export const TRACKED_STATUS = [
  'status',
  '--porcelain=v1',
  '-z',
  '--no-renames',
  '--untracked-files=no',
  SUBMODULES_BY_COMMIT,
];
