import { lstat, readdir, stat } from 'node:fs/promises';
import { dirname, posix } from 'node:path';
import { isRootedPath } from '@velmora/core/work-folder/argument-readers';
import { type FolderPlace, passesGitFolder } from '../places/folder-place';
import type { Git } from './create-git';
import { answersIn, NEXT_ANSWER } from './git-answer';

const WHERE_GIT_LIES = [
  ...['rev-parse', '--is-inside-git-dir', NEXT_ANSWER, '--absolute-git-dir', NEXT_ANSWER],
  ...['--path-format=absolute', '--git-path', 'hooks', NEXT_ANSWER],
];

/**
 * Whether a place path leads to git's own files, to its hooks, or to a file elsewhere from which git reads settings.
 * These can lie in folders of any name, which only git knows. An agent that may write there can make git run any
 * program, and the settings may contain a password.
 */
export async function entersGitFolder(git: Git, place: FolderPlace, path: string): Promise<boolean> {
  if (passesGitFolder(place.relativeOf(path))) return true;
  const folder = await nearestFolder(place, path);
  const inside = await git.run(place, WHERE_GIT_LIES, { folder, ofAnyOwner: true });
  if (inside.ok && inside.value.code === 0) {
    const [isInside, gitFolder, hooks] = answersIn(inside.value) as [string, string, string];
    // The path may also lie above the hooks' folder: a clone into it could bring hooks.
    if (isInside === 'true' || liesIn(hooks, path) || liesIn(path, hooks)) return true;
    // The folder of the hooks can be a link, and so can each hook.
    const names = await readdir(place.fileSystemPath(hooks)).catch(() => []);
    if (await leadsTo(place, [hooks, ...names.map((name) => posix.join(hooks, name))], path)) return true;
    return isSettingsFile(git, place, path, { folder, gitFolder });
  }
  // Git fails where there is no repository, but also while a file that the settings include is damaged. An agent that
  // may write to that file could otherwise damage it and then write to git's own files too.
  if (inside.ok) return (await liesInGitFiles(place, folder)) || isSettingsFile(git, place, path, { folder });
  if (inside.reason === 'git_missing') return false;
  throw new Error(inside.message ?? 'Git did not say in time whether the path is one of its own.');
}

/** Whether a path is that of a folder or lies below it. Git writes "/" on Windows too, and some disks ignore the case. */
function liesIn(folder: string, path: string): boolean {
  const [above = '', below = ''] = [folder, path].map(
    (each) => `${each.normalize().toLowerCase().replaceAll('\\', '/')}/`,
  );
  return below.startsWith(above);
}

/** Whether one of these paths leads to the same file as `path`, or to a folder above it. */
async function leadsTo(place: FolderPlace, paths: Iterable<string>, path: string): Promise<boolean> {
  const statusOf = (each: string) => stat(place.fileSystemPath(each), { bigint: true }).catch(() => null);
  const found = await Promise.all(Array.from(paths, statusOf));
  for (let at = path; dirname(at) !== at; at = dirname(at)) {
    const status = await statusOf(at);
    if (status && found.some((each) => each?.ino === status.ino && each.dev === status.dev)) return true;
  }
  return false;
}

/** The second command also lists the files that git only includes for some repositories, as with `includeIf`. */
const LIST_SETTINGS_FILES = [
  ['config', '--null', '--show-origin', '--name-only', '--list'],
  ['config', '--null', '--show-origin', '--type=path', '--get-regexp', String.raw`^include(if\..*)?\.path$`],
];

/**
 * Whether git reads settings from this file, or from one below this path. Many people keep their own `.gitconfig` in a
 * repository and link to it.
 */
async function isSettingsFile(
  git: Git,
  place: FolderPlace,
  path: string,
  options: { folder: string; gitFolder?: string },
): Promise<boolean> {
  const files = new Set<string>();
  for (const args of LIST_SETTINGS_FILES) {
    const listed = await git.run(place, args, options);
    if (!listed.ok) throw new Error(listed.message ?? 'Git did not say in time where its settings are.');
    // Each setting has its file, a NUL, the name, and in the second list a line feed and the included file.
    const parts = listed.value.stdout.toString().split('\0');
    for (let at = 0; at + 1 < parts.length; at += 2) {
      const file = parts[at]!.replace(/^file:/, '');
      const included = /\n(.*)$/s.exec(parts[at + 1]!)?.[1];
      if (included === undefined) files.add(file);
      else files.add(isRootedPath(included) ? included : posix.join(posix.dirname(file), included));
    }
  }
  return [...files].some((file) => liesIn(path, file)) || leadsTo(place, files, path);
}

/** Whether the folder or one above it has what every git folder has. */
async function liesInGitFiles(place: FolderPlace, folder: string): Promise<boolean> {
  const parts = ['HEAD', 'objects', 'refs'].map((name) =>
    lstat(place.fileSystemPath(`${folder}/${name}`)).catch(() => null),
  );
  if ((await Promise.all(parts)).every((part) => part !== null)) return true;
  return dirname(folder) !== folder && liesInGitFiles(place, dirname(folder));
}

/** Returns the path itself, or the first one above it, that is an existing folder. */
async function nearestFolder(place: FolderPlace, path: string): Promise<string> {
  const status = await stat(place.fileSystemPath(path)).catch(() => null);
  return status?.isDirectory() || dirname(path) === path ? path : nearestFolder(place, dirname(path));
}
