/*
 * `git status` and `git diff` run a filter's commands on every changed file. An agent can write any command into the
 * repository's settings, and the changes are read with no question asked, so reads turn those filters off. The
 * person's own global and system filters stay on, unless the repository names a program for Git LFS to run.
 */

export const LIST_SETTINGS = ['config', '--show-scope', '--null', '--list'];

export const FILTER_NOT_TURNED_OFF = '這個儲存庫設定了無法關閉的 filter，為了安全，沒有讀取它。';

const REPOSITORY_SCOPES = ['local', 'worktree'];

/** Values are searched too, because Git LFS takes each line of a value for a setting of its own. */
const LFS_PROGRAM = /lfs\.(extension|customtransfer)\./i;

/** Reads the output of `LIST_SETTINGS`: for each setting a scope, a NUL, the name, a line feed, the value and a NUL. */
export function driversToTurnOff(listed: string): string[] {
  const settings = Array.from(listed.matchAll(/([^\0]*)\0([^\0]*)\0/g), ([, scope = '', text = '']) => ({
    scope,
    text,
  }));
  const ofRepository = settings.filter(({ scope }) => REPOSITORY_SCOPES.includes(scope));
  // Git LFS has no switch for these programs, and the person's settings may call it from a filter of any name.
  const unsafe = ofRepository.some(({ text }) => LFS_PROGRAM.test(text)) ? settings : ofRepository;
  const drivers = unsafe.flatMap(({ text }) => /^filter\.([^\n]*)\.[^.\n]*(?:\n|$)/.exec(text)?.[1] ?? []);
  return [...new Set(drivers)];
}

/** A `-c` setting ends its name at the first "=", and cannot spell bytes that are no UTF-8. */
export const canBeTurnedOff = (driver: string) => !/[=\uFFFD]/.test(driver);

/**
 * Git writes a file through `smudge`, and reads it through `clean`, also each unchanged file that was only touched. Git
 * would fail without a filter that the settings require, so this one hands everything on.
 */
export const filterForWritingAlone = (driver: string) => ['-c', `filter.${driver}.clean=cat`];

export const filterTurnedOff = (driver: string) =>
  ['clean=', 'smudge=', 'process=', 'required=false'].flatMap((setting) => [
    '-c',
    `filter.${driver}.${setting}`,
  ]);
