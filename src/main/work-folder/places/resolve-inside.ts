import { readlink, realpath } from 'node:fs/promises';
import { basename, dirname, join, posix, resolve, win32 } from 'node:path';
import { isRootedPath } from '@velmora/core/work-folder/argument-readers';
import { nullIfMissing } from '../../files/file-errors';
import type { ResolvedPath } from './folder-place';

const OUTSIDE = { ok: false, reason: 'outside_folder' } as const;
const NOT_FOUND = { ok: false, reason: 'not_found' } as const;
const MOST_LINKS = 40;

/** Resolves a path relative to a folder of this computer. Throws for every error except a missing part. */
export async function resolveInside(
  root: string,
  relative: string,
  { mustExist, platform }: { mustExist: boolean; platform: string },
): Promise<ResolvedPath> {
  if (isRootedPath(relative)) return OUTSIDE;
  const realRoot = await realpath(root).catch(nullIfMissing);
  if (realRoot === null) return NOT_FOUND;

  const joined = resolve(realRoot, relative);
  if (!isInside(realRoot, joined, platform)) return OUTSIDE;
  const path = mustExist
    ? await realpath(joined).catch(nullIfMissing)
    : await realPathToBe(joined, { links: 0 });
  if (path === null) return NOT_FOUND;
  return isInside(realRoot, path, platform) ? { ok: true, path } : OUTSIDE;
}

/** Compares whole parts, so `/work/app-old` is not inside `/work/app`. */
export function isInside(root: string, path: string, platform: string): boolean {
  const { sep } = platform === 'win32' ? win32 : posix;
  const comparable = (text: string) => {
    const closed = text.endsWith(sep) ? text : text + sep;
    return platform === 'win32' ? closed.toLowerCase() : closed;
  };
  return comparable(path).startsWith(comparable(root));
}

/**
 * Returns the real path to which a write to `path` would go, whether or not it already exists. Returns null if links
 * only lead to each other.
 */
async function realPathToBe(path: string, followed: { links: number }): Promise<string | null> {
  const real = await realpath(path).catch(nullIfMissing);
  if (real !== null) return real;
  if (dirname(path) === path) return path;

  const parent = await realPathToBe(dirname(path), followed);
  if (parent === null) return null;
  const toBe = join(parent, basename(path));
  // A link whose target is missing has no real path, but a write would still follow it.
  const target = await readlink(toBe).catch(() => null);
  if (target === null) return toBe;
  if (++followed.links > MOST_LINKS) return null;
  return realPathToBe(resolve(parent, target), followed);
}
