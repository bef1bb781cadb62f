import { posix } from 'node:path';
import { isRootedPath } from '@velmora/core/work-folder/argument-readers';
import type { ResolvedPath } from '../places/folder-place';
import { isInside } from '../places/resolve-inside';
import type { WslRunner } from './wsl-runner';

/** Resolves a path inside the distribution, because only its own Linux knows where its links lead. */
export async function wslResolveInside(
  run: WslRunner,
  root: string,
  relative: string,
  { mustExist }: { mustExist: boolean },
): Promise<ResolvedPath> {
  if (isRootedPath(relative)) return { ok: false, reason: 'outside_folder' };
  if (hasUnreachablePart(relative)) return { ok: false, reason: 'unreachable_name' };

  const { exitCode, stdout } = await run([
    'realpath',
    '-z',
    mustExist ? '-e' : '-m',
    '--',
    root,
    `${root}/${relative}`,
  ]);
  const [realRoot, path] = stdout.toString().split('\0');
  if (exitCode !== 0 || !realRoot || !path) return { ok: false, reason: 'not_found' };
  if (!isInside(realRoot, path, 'linux')) return { ok: false, reason: 'outside_folder' };
  // A link may have led to such a name.
  if (hasUnreachablePart(posix.relative(realRoot, path))) return { ok: false, reason: 'unreachable_name' };
  return { ok: true, path };
}

/**
 * Whether a part of the path has a name that Windows would interpret differently than Linux. Through the share, it
 * would open another file, or none.
 */
export const hasUnreachablePart = (relative: string) => relative.split('/').some(unreachablePart);

const unreachablePart = (part: string) => part !== '.' && part !== '..' && /[\\:*?"<>|]|[. ]$/.test(part);
