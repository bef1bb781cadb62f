/**
 * Lists one commit that can only be reached from a detached HEAD, if there is any. After a switch, nobody would find
 * it again.
 */
export const LIST_COMMITS_ON_NO_BRANCH = [
  'rev-list',
  '--max-count=1',
  'HEAD',
  '--not',
  '--branches',
  '--tags',
  '--remotes',
];

export const COMMITS_ON_NO_BRANCH =
  '目前的 commit 不屬於任何分支，切換之後就找不回來。請先建立分支留住它；如果正在 rebase，請先完成 rebase。';
