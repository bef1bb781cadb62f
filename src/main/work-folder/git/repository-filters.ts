/*
 * `git status` and `git diff` run a filter's commands on every changed file. An agent can write any command into the
 * repository's settings, and the changes are read with no question asked, so reads turn those filters off. The
 * person's own global and system filters stay on.
 */

export const LIST_FILTERS = ['config', '--show-scope', '--name-only', '--get-regexp', '^filter\\.'];

export const FILTER_NOT_TURNED_OFF = '這個儲存庫設定了無法關閉的 filter，為了安全，沒有讀取它。';

const REPOSITORY_SCOPES = ['local', 'worktree'];

/** Reads the output of `LIST_FILTERS`, whose lines are a scope, a tab and `filter.<driver>.<key>`. */
export function repositoryFilterDrivers(listed: string): string[] {
  const drivers = listed.split('\n').flatMap((line) => {
    const [, scope = '', driver = ''] = /^([^\t]*)\tfilter\.(.*)\.[^.]*$/s.exec(line) ?? [];
    return REPOSITORY_SCOPES.includes(scope) ? [driver] : [];
  });
  return [...new Set(drivers)];
}

/** A `-c` setting ends its name at the first "=", and cannot spell bytes that are no UTF-8. */
export const canBeTurnedOff = (driver: string) => !/[=\uFFFD]/.test(driver);

export const filterTurnedOff = (driver: string) =>
  ['clean=', 'smudge=', 'process=', 'required=false'].flatMap((setting) => [
    '-c',
    `filter.${driver}.${setting}`,
  ]);
