import { spawnSync } from 'node:child_process';
import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, isAbsolute, join, win32 } from 'node:path';

/*
 * The programs of this computer are always started by their full path. For a name alone, Windows first looks in the
 * working folder, and so does every system whose PATH has a relative entry. A `git.exe` in a picked folder would then
 * run instead of git.
 */

const foldersIn = (path = '') =>
  path.split(delimiter).filter((folder) => isAbsolute(folder.replace(/^"/, '')));

/**
 * Git starts Git LFS and other programs by their name alone. If the PATH had an entry such as `./node_modules/.bin`, or
 * an empty one, which also means the working folder, git would start a program that a received folder brings.
 */
export const withoutRelativeFolders = (path?: string) => foldersIn(path).join(delimiter) || undefined;

export const windowsSystemProgram = (name: string, env: NodeJS.ProcessEnv) =>
  win32.join(env.SystemRoot ?? 'C:\\Windows', 'System32', name);

const SYSTEM_GIT = '/usr/bin/git';
/** No file exists at this path. */
const NO_GIT = `${SYSTEM_GIT}-is-missing`;

/**
 * Looks for git repeatedly, because it can be installed, moved and removed while the program runs.
 *
 * On a Mac without Apple's developer tools, the system's git is a placeholder, which opens a dialog that offers to install
 * them each time it is run. `hasAppleTools` is asked before.
 */
export function createGitFinder(
  platform: string,
  env: NodeJS.ProcessEnv,
  hasAppleTools = () => (spawnSync('/usr/bin/xcode-select', ['-p']).status ?? 0) === 0,
): () => string {
  const onWindows = platform === 'win32';
  let found: string | undefined;
  return () => {
    if (found && isProgram(found)) return found;
    found = foldersIn(env.PATH)
      .map((folder) => join(folder.replace(/^"(.*)"$/, '$1'), onWindows ? 'git.exe' : 'git'))
      .find(isProgram);
    if (platform === 'darwin' && found === SYSTEM_GIT && !hasAppleTools()) {
      found = undefined;
      return NO_GIT;
    }
    return found ?? (onWindows ? windowsSystemProgram('git.exe', env) : SYSTEM_GIT);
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
