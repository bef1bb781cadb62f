import { lstat, realpath, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { nullIfMissing } from '../../files/file-errors';
import type { PickedFolders } from '../picking/picked-folders';
import type { ProgramHost } from '../programs/program-host';
import { fromShare, toShare } from '../wsl/share-paths';
import { wslFolderPlace } from '../wsl/wsl-folder-place';
import { bashScript, printedLine, wslRunnerOf } from '../wsl/wsl-runner';
import { computerFolderPlace } from './computer-folder-place';
import { type FolderPlace, GIT_FOLDER } from './folder-place';

/**
 * Controls all access to folders: only one of the picked folders has a place. What counts is the path that was picked,
 * even if the folder was moved since and a link at that path leads to it. But in a git repository, a pull or another
 * branch can put a link in the folder's place, perhaps one to the person's home. Such a folder counts as missing.
 */
export interface FolderPlaces {
  /** For a Folder Request. The site must name the path exactly as it was picked. */
  ofRequest(folder: LocalFolderPlace): Promise<{ ok: true; place: FolderPlace } | PlaceRefusal>;
  /** For a Local Folder Action. The path may also be a link to a picked folder. */
  ofAction(folder: LocalFolderPlace): Promise<FoundPlace>;
}

type PlaceRefusal = { ok: false; reason: 'wsl_share_folder' | 'not_a_picked_folder' | 'folder_missing' };
type FoundPlace = { ok: true; value: FolderPlace } | PlaceRefusal;

export interface FolderPlacesParts {
  readonly pickedFolders: Pick<PickedFolders, 'includes'>;
  readonly host: ProgramHost;
  readonly wslProgram?: string;
  wslShare?(distribution: string, linuxPath: string): string;
  findFolder?: typeof realFolderOf;
}

const NOT_PICKED = { ok: false, reason: 'not_a_picked_folder' } as const;
const MISSING = { ok: false, reason: 'folder_missing' } as const;
/** Through the share, Windows would apply its own rules to the distribution's files. */
const IN_THE_SHARE = { ok: false, reason: 'wsl_share_folder' } as const;

const REAL_FOLDER =
  'at=$1; while [ -n "$at" ]; do [ -L "$at" ] && link=1; at=${at%/*}; ' +
  '[ -n "$link" ] && [ -e "$at/.git" ] && exit 1; done; [ -d "$1" ] && exec realpath -e -- "$1"';

export function createFolderPlaces(parts: FolderPlacesParts): FolderPlaces {
  const { pickedFolders, host, wslProgram, wslShare = toShare, findFolder = realFolderOf } = parts;
  const searches = new Map<string, Promise<string | null>>();

  /**
   * Callers at the same time share one search. On a network disk that no longer answers, it never ends and keeps one of
   * Node's four threads for files. Without a free one, the program can read and write no file at all.
   */
  function folderAt(path: string): Promise<string | null> {
    const search = searches.get(path) ?? findFolder(path).finally(() => searches.delete(path));
    searches.set(path, search);
    return search;
  }

  async function inWsl(path: string, distribution: string): Promise<FoundPlace> {
    if (!(await pickedFolders.includes({ path, wslDistribution: distribution }))) return NOT_PICKED;
    if (!path.startsWith('/')) return MISSING;
    const exec = { host, program: wslProgram };
    const found = await wslRunnerOf(exec, distribution)(bashScript(REAL_FOLDER, path));
    if (found.exitCode !== 0) return MISSING;
    const root = printedLine(found);
    const fileSystemPath = (linuxPath: string) => wslShare(distribution, linuxPath);
    return { ok: true, value: wslFolderPlace({ distribution, path, root, exec, fileSystemPath }) };
  }

  return {
    async ofRequest({ path, wslDistribution }) {
      if (wslDistribution !== undefined) {
        const found = await inWsl(path, wslDistribution);
        return found.ok ? { ok: true, place: found.value } : found;
      }
      if (fromShare(path)) return IN_THE_SHARE;
      if (!(await pickedFolders.includes({ path }))) return NOT_PICKED;
      const root = await folderAt(path);
      if (root === null) return MISSING;
      await host.whenPathIsComplete();
      return { ok: true, place: computerFolderPlace({ path, root, host }) };
    },
    async ofAction({ path, wslDistribution }) {
      if (wslDistribution !== undefined) return inWsl(path, wslDistribution);
      if (fromShare(path)) return IN_THE_SHARE;
      const root = await folderAt(path);
      if (root === null) return MISSING;
      const picked = (await pickedFolders.includes({ path })) ? path : root;
      if (!(await pickedFolders.includes({ path: picked }))) return NOT_PICKED;
      await host.whenPathIsComplete();
      return { ok: true, value: computerFolderPlace({ path: picked, root, host }) };
    },
  };
}

async function realFolderOf(path: string): Promise<string | null> {
  try {
    const real = await realpath(path);
    return (await stat(real)).isDirectory() && !(await isLinkInRepository(path)) ? real : null;
  } catch {
    return null;
  }
}

/** Whether a part of the path is a link that lies in a git repository. */
async function isLinkInRepository(path: string): Promise<boolean> {
  let isLink = false;
  for (let at = path; dirname(at) !== at; at = dirname(at)) {
    isLink ||= (await lstat(at)).isSymbolicLink();
    if (isLink && (await lstat(join(dirname(at), GIT_FOLDER)).catch(nullIfMissing))) return true;
  }
  return false;
}
