/*
 * Implements `FolderPlace` for a folder of this computer, where a place path is already the path
 * that Node opens. Paths are resolved against `root`, the real path, while the key comes from the
 * path as it was picked. A file is first written over in place, and replaced atomically if that
 * was not done. The two commands start nothing themselves: they return the program, its options
 * and the way to stop it, for the caller to start.
 */
import { mkdtemp, realpath, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join, relative, sep } from 'node:path';
import { placeKeyOf } from '@velmora/core/platform/local-folder-place';
import { copyAccessArgs, writeAtomically } from '../files/write-atomically';
import { writeOver } from '../files/write-over';
import { withBoundedMemory } from '../programs/bounded-memory';
import { watchGroup } from '../programs/crash-watcher';
import type { ProgramHost } from '../programs/program-host';
import { withoutRelativeFolders } from '../programs/program-paths';
import { runProgram } from '../programs/run-program';
import { shellCommand } from '../programs/shell-command';
import { unchangedBytes, spawnOptionsOf } from '../programs/started-program';
import { stopSoftly, stopTree } from '../programs/stop-tree';
import type { FolderPlace } from './folder-place';
import { isOpenAt } from './is-open-at';
import { resolveInside } from './resolve-inside';
import { walk } from './walk';

/**
 * Linux allows any bytes in a name. Node puts this character in place of those that are not valid UTF-8, such as the
 * bytes of a Big5 name.
 */
const NO_LETTER = '\uFFFD';
const NAME_NOT_UTF8 = {
  ok: false,
  reason: 'unreachable_name',
  message: '這個名稱不是 UTF-8 編碼，這裡打不開。請先在檔案管理程式裡改名。',
} as const;

const CP = '/bin/cp';
const CP_SECONDS = 5;

export interface ComputerFolderPlaceParts {
  /** The path as the folder was picked. It is the real path, unless it was replaced with a link. */
  readonly path?: string;
  /** The folder's real path. */
  readonly root: string;
  readonly host: ProgramHost;
}

/** Creates the place for a folder of this computer. */
export function computerFolderPlace({
  root,
  path: picked = root,
  host,
}: ComputerFolderPlaceParts): FolderPlace {
  const relativeOf = (placePath: string) => relative(root, placePath).split(sep).join('/');
  return {
    root,
    key: placeKeyOf({ path: picked }),
    async resolveInside(path, { mustExist }) {
      // With this character in the path, the entry must exist even if the caller would create it.
      // Otherwise a new file with the replacement character in its name could appear beside the
      // one that was meant. A name that really contains the character is still found.
      const isMisread = path.includes(NO_LETTER);
      const options = { mustExist: mustExist || isMisread, platform: host.platform };
      const resolved = await resolveInside(root, path, options);
      return isMisread && !resolved.ok && resolved.reason === 'not_found' ? NAME_NOT_UTF8 : resolved;
    },
    relativeOf,
    fileSystemPath: (placePath) => placePath,
    reaches: () => true,
    isOpenAt,
    walk,
    async replaceFile(placePath, bytes, before) {
      const isWritten = await writeOver(placePath, bytes, {
        before,
        isOpenAt: (file) => isOpenAt(file, placePath),
      });
      if (isWritten) return;
      await writeAtomically(placePath, bytes, {
        before,
        // The open file is the temporary one, so it is compared with its own path beside the
        // target, not with `placePath`.
        isOpenAt: (file, temporaryName) => isOpenAt(file, join(dirname(placePath), temporaryName)),
        ...(host.platform === 'linux' && {
          // The path under `/proc` leads to the open file itself, whatever happens to its name
          // meanwhile. It needs this process's id, because `/proc/self` would mean `cp` there.
          copyAccessList: ({ fd }) =>
            runProgram(host, CP, copyAccessArgs(placePath, `/proc/${process.pid}/fd/${fd}`), CP_SECONDS),
        }),
      });
    },
    async makeScratchFolder() {
      // The system's temporary folder can itself be reached through a link, as on macOS, but a
      // place path must be a real one.
      const path = await mkdtemp(join(await realpath(tmpdir()), 'velmora-'));
      return { path, remove: () => rm(path, { recursive: true, force: true, maxRetries: 3 }) };
    },
    commands: {
      shellCommand(command, folder) {
        return {
          ...shellCommand(command, host),
          options: spawnOptionsOf(host, { asGroup: true }),
          realFolder: folder,
          takeOutput: unchangedBytes,
          stop: (child) => stopTree(child, host),
          ...(host.platform !== 'win32' && {
            // A child that could not be started has no `pid`, so this may only be called for one
            // that runs.
            watch: (child, ended) => watchGroup(host, child.pid!, ended),
          }),
        };
      },
      gitCommand(args, folder, environment, { asGroup, isRead = false, isPersonsStep = false }) {
        const git = host.gitProgram();
        const [program, ...whole] =
          isRead && host.platform !== 'win32'
            ? withBoundedMemory(git, args, host.platform)
            : ([git, ...args] as const);
        // Later entries win, so `environment` can still replace PATH. A relative folder in PATH
        // would be looked up from where git runs, and git could then start a program that lies in
        // the picked folder.
        return {
          program,
          args: whole,
          options: {
            ...spawnOptionsOf(host, { asGroup }),
            env: {
              ...host.env,
              ...(!isPersonsStep && { PATH: withoutRelativeFolders(host.env.PATH) }),
              ...environment,
            },
          },
          realFolder: folder,
          takeOutput: unchangedBytes,
          // `asGroup` must be the same here as in the options above, because only a child started
          // as a group can be stopped as one.
          stop: (child) => stopSoftly(child, host, { asGroup }),
        };
      },
    },
  };
}
