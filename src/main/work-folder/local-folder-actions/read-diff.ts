import { posix, sep } from 'node:path';
import type { FileDiff } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { isRootedPath } from '@velmora/core/work-folder/argument-readers';
import { decodeText, headOf } from '../files/text-file';
import { type Git, runToTheEnd } from '../git/create-git';
import { isRepositoryPath } from '../git/other-worktrees';
import { PLAIN_STATUS, SUBMODULES_BY_COMMIT } from '../git/plain-status';
import { fileInside } from '../places/file-inside';
import { below, type FolderPlace, type PathRefusal } from '../places/folder-place';
import { decodeDiff } from './decode-diff';
import { readStatus } from './read-changes';

export const MOST_DIFF_BYTES = 500_000;

/** Without the first options, git could run a program that the settings of the repository or of a submodule name. */
const PLAIN_DIFF = [
  'diff',
  '--no-ext-diff',
  '--no-textconv',
  '--submodule=short',
  SUBMODULES_BY_COMMIT,
  // The person's settings may use other prefixes, but the code that reads the diff's header needs these.
  '--src-prefix=a/',
  '--dst-prefix=b/',
];

type DiffAnswer = LocalFolderAnswer<Omit<FileDiff, 'path'>>;

/** Returns the diff of one file between the last commit and the folder. */
export async function readDiff(
  git: Git,
  place: FolderPlace,
  relativePath: string,
): Promise<LocalFolderAnswer<FileDiff>> {
  const path = relativePath.split(sep).join('/');
  const entry = await findEntry(place, path);
  if (!entry.ok) return entry;
  const repository = await git.repositoryOf(place, 'read');
  if (!repository.ok)
    return repository.reason === 'not_a_repository' ? { ok: false, reason: 'git_failed' } : repository;
  const status = await runToTheEnd(git, place, [...PLAIN_STATUS, '--', relativePath], { mostBytes: 2 });
  if (!status.ok) return status;

  const letters = status.value.stdout.toString('utf8', 0, 2);
  // If git gets only one path, it shows a renamed file as a new one.
  const all = letters.includes('A') ? await readStatus(git, place, repository.value) : null;
  if (all && !all.ok) return all;
  const previousPath = all?.value.changes.find((change) => change.path === path)?.previousPath;
  const paths = previousPath === undefined ? [relativePath] : [previousPath, relativePath];
  const diff =
    letters === '??'
      ? await (entry.isLink
          ? untrackedLinkDiff(git, place, relativePath)
          : untrackedDiff(place, relativePath))
      : await trackedDiff(git, place, paths);
  return diff.ok ? { ok: true, value: { path, ...diff.value } } : diff;
}

/**
 * The diff of a link contains the path of its target, and never the target's content. So only the link itself must be
 * in the folder.
 */
async function findEntry(
  place: FolderPlace,
  path: string,
): Promise<{ ok: true; isLink: boolean } | PathRefusal> {
  // A deleted file has a diff too.
  const resolved = await place.resolveInside(path, { mustExist: false });
  const name = posix.basename(path);
  if (isRootedPath(path) || ['', '.', '..'].includes(name))
    return resolved.ok ? { ok: true, isLink: false } : resolved;
  const folder = await place.resolveInside(posix.dirname(path), { mustExist: false });
  if (!folder.ok) return folder;
  if (!resolved.ok) return resolved.reason === 'unreachable_name' ? resolved : { ok: true, isLink: true };
  return { ok: true, isLink: place.relativeOf(resolved.path) !== below(place.relativeOf(folder.path), name) };
}

/** Git has no diff for an untracked link, so this uses a separate index in which the link is marked as added. */
async function untrackedLinkDiff(git: Git, place: FolderPlace, relativePath: string): Promise<DiffAnswer> {
  const scratch = await place.makeScratchFolder();
  try {
    const options = { indexFile: `${scratch.path}/index` };
    const named = await runToTheEnd(git, place, ['add', '--intent-to-add', '--', relativePath], options);
    if (!named.ok) return named;
    const diff = await runToTheEnd(git, place, [...PLAIN_DIFF, '--', relativePath], options);
    return diff.ok
      ? { ok: true, value: { ...decodedUpToLimit(diff.value.stdout), binary: isBinary(diff.value.stdout) } }
      : diff;
  } finally {
    await scratch.remove();
  }
}

async function untrackedDiff(place: FolderPlace, relativePath: string): Promise<DiffAnswer> {
  const file = await fileInside(place, relativePath);
  // Another repository in the folder is listed as a folder. It exists, but has no diff.
  if (!file.ok) return { ok: false, reason: isRepositoryPath(relativePath) ? 'not_a_file' : 'not_found' };
  const isWhole = file.size <= MOST_DIFF_BYTES;
  const head = await file.opened((opened) => headOf(opened, MOST_DIFF_BYTES));
  const decoded = decodeText(head, { isWhole });
  if (!decoded) return { ok: true, value: { text: '', binary: true, cut: false } };

  const { text: whole } = decoded;
  const added = whole === '' ? '' : `+${whole.replace(/\r?\n$/, '').replaceAll('\n', '\n+')}`;
  const { text, cut } = decodedUpToLimit(Buffer.from(added));
  return { ok: true, value: { text, binary: false, cut: cut || !isWhole } };
}

async function trackedDiff(git: Git, place: FolderPlace, paths: readonly string[]): Promise<DiffAnswer> {
  const head = await git.run(place, ['rev-parse', '--verify', '--quiet', 'HEAD']);
  if (!head.ok) return head;
  // Before the first commit, the diff consists of what is staged and of what has changed since.
  const sides = head.value.code === 0 ? [['HEAD']] : [['--cached'], []];

  const pieces: Buffer[] = [];
  for (const side of sides) {
    const args = [...PLAIN_DIFF, '--find-renames=1%', ...side, '--', ...paths];
    const diff = await runToTheEnd(git, place, args, { mostBytes: MOST_DIFF_BYTES });
    if (!diff.ok) return diff;
    pieces.push(diff.value.stdout);
  }
  return { ok: true, value: { ...decodedUpToLimit(Buffer.concat(pieces)), binary: pieces.some(isBinary) } };
}

/** No line of the file's content looks like this, because those begin with "+", "-" or a space. */
const isBinary = (diff: Buffer) => diff.includes('\nBinary files ');

function decodedUpToLimit(bytes: Buffer): { text: string; cut: boolean } {
  const cut = bytes.length > MOST_DIFF_BYTES;
  return { text: decodeDiff(bytes.subarray(0, MOST_DIFF_BYTES), { isCut: cut }), cut };
}
