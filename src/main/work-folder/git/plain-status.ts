/**
 * Without this option, git would look at a submodule's own files and run the filters that the submodule's settings
 * name.
 */
export const SUBMODULES_BY_COMMIT = '--ignore-submodules=dirty';

export const PLAIN_STATUS = ['status', '--porcelain=v1', '-z', '--untracked-files=all', SUBMODULES_BY_COMMIT];
