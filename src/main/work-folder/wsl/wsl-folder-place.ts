import { posix } from 'node:path';
import { placeKeyOf } from '@velmora/core/platform/local-folder-place';
import { copyAccessArgs, keptPermissions, writeAtomically } from '../files/write-atomically';
import type { FolderPlace } from '../places/folder-place';
import { isFileAt } from '../places/is-open-at';
import { wslCommands } from './wsl-commands';
import { hasUnreachablePart, wslResolveInside } from './wsl-resolve-inside';
import { printedLine, type WslExec, wslRunnerOf } from './wsl-runner';
import { wslWalk } from './wsl-walk';

export interface WslFolderPlaceParts {
  readonly distribution: string;
  /** The path as the folder was picked. It is the real path, unless it was replaced with a link. */
  readonly path?: string;
  /** The folder's real Linux path. */
  readonly root: string;
  readonly exec: WslExec;
  fileSystemPath(linuxPath: string): string;
}

/**
 * Creates the place for a folder in WSL. Paths are resolved and programs run inside the distribution. Files are read
 * and written through its share.
 */
export function wslFolderPlace({
  distribution,
  root,
  path = root,
  exec,
  fileSystemPath,
}: WslFolderPlaceParts): FolderPlace {
  const run = wslRunnerOf(exec, distribution);
  const relativeOf = (placePath: string) => posix.relative(root, placePath);

  async function mustRun(...args: string[]): Promise<string> {
    const result = await run(args);
    if (result.exitCode !== 0)
      throw new Error(result.stderr.trim() || `${args[0]} failed in ${distribution}.`);
    return printedLine(result);
  }

  const isOpenAt: FolderPlace['isOpenAt'] = async (file, placePath) =>
    printedLine(await run(['realpath', '-e', '--', placePath])) === placePath &&
    (await isFileAt(file, fileSystemPath(placePath)));

  return {
    root,
    key: placeKeyOf({ path, wslDistribution: distribution }),
    resolveInside: (relative, options) => wslResolveInside(run, root, relative, options),
    relativeOf,
    fileSystemPath,
    reaches: (relative) => !hasUnreachablePart(relative),
    isOpenAt,
    walk: (start, options) => wslWalk(run, start, options),
    replaceFile(placePath, bytes, before) {
      const beside = (name: string) => posix.join(posix.dirname(placePath), name);
      return writeAtomically(fileSystemPath(placePath), bytes, {
        before,
        isOpenAt: (file, temporaryName) => isOpenAt(file, beside(temporaryName)),
        // Windows can neither read nor set a Linux mode through the share.
        async copyMode(temporaryName) {
          const temporary = beside(temporaryName);
          const mode = Number.parseInt(await mustRun('stat', '--format=%a', '--', placePath), 8);
          const grouped = await run(['chgrp', `--reference=${placePath}`, '--', temporary]);
          if (grouped.exitCode === 0) await run(['cp', ...copyAccessArgs(placePath, temporary)]);
          const kept = keptPermissions(mode, grouped.exitCode === 0);
          await mustRun('chmod', kept.toString(8), '--', temporary);
        },
      });
    },
    async makeScratchFolder() {
      const made = await mustRun('mktemp', '--directory', '--tmpdir', 'velmora-XXXXXXXX');
      const path = await mustRun('realpath', '-e', '--', made);
      return { path, remove: () => mustRun('rm', '-rf', '--', path) };
    },
    commands: wslCommands(exec, distribution),
  };
}
