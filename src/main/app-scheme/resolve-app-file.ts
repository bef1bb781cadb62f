import { posix, resolve, sep } from 'node:path';
import { isWorkspaceAppName } from '@velmora/core/workspace/workspace-apps';

export type AppFile =
  | { readonly kind: 'file'; readonly path: string }
  /** The main page, whose router reads the path. */
  | { readonly kind: 'page' }
  | { readonly kind: 'missing' };

/**
 * In the packaged program, the pages are in an archive. An import of `node:fs` cannot read it, but Electron's own file
 * functions can. `scripts/real-files.mjs` tells why.
 */
const { statSync } = process.getBuiltinModule('node:fs');

const MISSING: AppFile = { kind: 'missing' };

/** Returns what a path of the program's origin leads to. `pathname` is still percent-encoded. */
export function resolveAppFile(pageFolder: string, pathname: string): AppFile {
  const path = decoded(pathname);
  if (path === null) return MISSING;

  const segments = path.split('/');
  const root = resolve(pageFolder);
  const candidate = resolve(root, `.${posix.normalize(`/${path}`)}`);
  // On Windows, a backslash can still lead out of the folder after the path was normalised above.
  const isOutside = candidate !== root && !candidate.startsWith(root + sep);
  if (isOutside || segments.includes('..')) return MISSING;

  // An address inside an app may end like a file name ("/document/report-1.2") and is loaded again at any time.
  if (isWorkspaceAppName(segments.find((segment) => segment !== ''))) return { kind: 'page' };
  if (candidate !== root && isFile(candidate)) return { kind: 'file', path: candidate };
  return segments.at(-1)?.includes('.') ? MISSING : { kind: 'page' };
}

function decoded(pathname: string): string | null {
  try {
    return decodeURIComponent(pathname);
  } catch {
    return null;
  }
}

function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}
