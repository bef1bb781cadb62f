import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, isAbsolute, join, win32 } from 'node:path';

/*
 * Programs are always started by their full path. For a name alone, Windows first looks in the working folder, and so
 * does every system whose PATH has a relative entry. A `git.exe` in a picked folder would then run instead of git.
 */

const foldersIn = (path = '') =>
  path.split(delimiter).filter((folder) => isAbsolute(folder.replace(/^"/, '')));

/**
 * Git starts Git LFS and others by their name alone. A PATH with an entry such as `./node_modules/.bin`, or with an empty
 * one, which also means the working folder, would let a received folder bring its own.
 */
export const withoutRelativeFolders = (path?: string) => foldersIn(path).join(delimiter) || undefined;

export const windowsSystemProgram = (name: string, env: NodeJS.ProcessEnv) =>
  win32.join(env.SystemRoot ?? 'C:\\Windows', 'System32', name);

/** Looks for git repeatedly, because it can be installed, moved and removed while the program runs. */
export function createGitFinder(platform: string, env: NodeJS.ProcessEnv): () => string {
  const onWindows = platform === 'win32';
  let found: string | undefined;
  return () => {
    if (found && isProgram(found)) return found;
    found = foldersIn(env.PATH)
      .map((folder) => join(folder.replace(/^"(.*)"$/, '$1'), onWindows ? 'git.exe' : 'git'))
      .find(isProgram);
    return found ?? (onWindows ? windowsSystemProgram('git.exe', env) : '/usr/bin/git');
  };
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
