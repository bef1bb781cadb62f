import { lstat, mkdir, realpath } from 'node:fs/promises';
import { dirname, join, posix } from 'node:path';
import type { FolderPickPlace } from '@velmora/core/platform/folder-picking';
import { localFolderPlace } from '@velmora/core/platform/local-folder-place';
import type { PickedLocalFolder } from '../../../shared/velmora-desktop';
import { errorCodeOf } from '../../files/file-errors';
import { bashScript, type WslRunner } from '../wsl/wsl-runner';
import { folderNameOf } from './folder-name-of';
import type { PickedFolders } from './picked-folders';
import { rememberFolder } from './remember-folder';

/** Creates folders in the person's home folder. A result of null means that this is not possible. */
export interface EnvironmentFolders {
  /** Creates a new empty folder, and never uses an existing one. Throws for a name that no Environment can have. */
  make(name: string, place: FolderPickPlace): Promise<PickedLocalFolder | null>;
  /** Creates the Default Environment's folder, or returns the existing one with its content. */
  defaultFolder(): Promise<PickedLocalFolder | null>;
}

export interface EnvironmentFoldersParts {
  readonly home: string;
  readonly pickedFolders: PickedFolders;
  wslRunner(distribution: string): WslRunner;
}

const ENVIRONMENTS_FOLDER = 'Velmora';
const DEFAULT_ENVIRONMENT_FOLDER = '預設環境';
const MOST_NAME_CHARACTERS = 100;
const MOST_NUMBER = 100;

export function createEnvironmentFolders(parts: EnvironmentFoldersParts): EnvironmentFolders {
  const { home, pickedFolders, wslRunner } = parts;

  async function remembered(made: Promise<string | null>, wslDistribution?: string) {
    try {
      const path = await made;
      return path === null
        ? null
        : await rememberFolder(pickedFolders, localFolderPlace(path, wslDistribution));
    } catch (error) {
      console.warn("An Environment's folder was not made.", error);
      return null;
    }
  }

  return {
    async make(name, { wslDistribution }) {
      const { length } = Array.from(name.trim());
      if (length < 1 || length > MOST_NAME_CHARACTERS)
        throw new Error("An Environment's name is 1 to 100 characters.");
      const names = numbered(folderNameOf(name.trim()));
      return wslDistribution === undefined
        ? remembered(makeFolder(home, names))
        : remembered(makeWslFolder(wslRunner(wslDistribution), names), wslDistribution);
    },
    defaultFolder: () => remembered(takeDefaultFolder(home)),
  };
}

const numbered = (name: string) =>
  Array.from({ length: MOST_NUMBER }, (_, index) => (index === 0 ? name : `${name} (${index + 1})`));

/** Creates a folder with the first unused name, and returns its real path. */
async function makeFolder(home: string, names: readonly string[]): Promise<string | null> {
  const parent = await environmentsFolderIn(home);
  for (const name of names) {
    if (!(await createdFolder(join(parent, name)))) continue;
    const path = await realpath(join(parent, name));
    return dirname(path) === parent ? path : null;
  }
  return null;
}

const MAKE_FIRST_FREE =
  `mkdir -m 700 -- "$HOME/${ENVIRONMENTS_FOLDER}"; cd -- "$HOME/${ENVIRONMENTS_FOLDER}" || exit 1; for name; do ` +
  'mkdir -- "$name" && exec realpath -z -e -- . "$name"; [ -e "$name" ] || [ -L "$name" ] || break; done; exit 1';

async function makeWslFolder(run: WslRunner, names: readonly string[]): Promise<string | null> {
  const { exitCode, stdout } = await run(bashScript(MAKE_FIRST_FREE, ...names));
  const [parent, path] = stdout.toString().split('\0');
  return exitCode === 0 && path && posix.dirname(path) === parent ? path : null;
}

async function takeDefaultFolder(home: string): Promise<string | null> {
  const path = join(await environmentsFolderIn(home), DEFAULT_ENVIRONMENT_FOLDER);
  await createdFolder(path);
  // If the folder was replaced with a link, the program would get access to a folder that the person never chose.
  return (await lstat(path)).isDirectory() && (await realpath(path)) === path ? path : null;
}

async function environmentsFolderIn(home: string): Promise<string> {
  // On macOS and many Linux systems, every user of the computer can otherwise read what lies in it.
  await createdFolder(join(home, ENVIRONMENTS_FOLDER), 0o700);
  return realpath(join(home, ENVIRONMENTS_FOLDER));
}

/** Returns false if something already exists there. */
async function createdFolder(path: string, mode?: number): Promise<boolean> {
  try {
    await mkdir(path, mode);
    return true;
  } catch (error) {
    if (errorCodeOf(error) === 'EEXIST') return false;
    throw error;
  }
}
