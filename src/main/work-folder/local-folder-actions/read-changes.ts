import type { FolderChange, FolderChangeState } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { isRootedPath } from '@velmora/core/work-folder/argument-readers';
import { type Git, runToTheEnd } from '../git/create-git';
import type { GitAnswer } from '../git/git-answer';
import { otherWorktreesAmong } from '../git/other-worktrees';
import { PLAIN_STATUS } from '../git/plain-status';
import { type FolderPlace, passesGitFolder } from '../places/folder-place';

export interface FolderStatus {
  /** The files that differ from the last commit, in git's order. */
  readonly changes: FolderChange[];
  /** The other worktrees of the repository that lie in the folder. */
  readonly worktrees: readonly string[];
}

export const trackedOutsideMessage = (path: string) =>
  `這個儲存庫的 git 索引裡有資料夾以外的檔案「${path}」，為了安全，沒有讀取它。`;

export async function readChanges(git: Git, place: FolderPlace): Promise<LocalFolderAnswer<FolderChange[]>> {
  const prefix = await git.repositoryOf(place, 'read');
  if (!prefix.ok) return prefix;
  const status = await readStatus(git, place, prefix.value);
  return status.ok ? { ok: true, value: status.value.changes } : status;
}

/** `prefix` is the answer of `repositoryOf`, with which the action began. */
export async function readStatus(
  git: Git,
  place: FolderPlace,
  prefix: string,
): Promise<GitAnswer<FolderStatus>> {
  const status = await runToTheEnd(git, place, [...PLAIN_STATUS, '--', '.']);
  if (!status.ok) return status;
  const listed = parseChanges(status.value.stdout.toString(), prefix);
  const stray = listed.find(({ path }) => leavesFolder(path, place.root));
  if (stray) return { ok: false, reason: 'git_failed', message: trackedOutsideMessage(stray.path) };

  const found = await otherWorktreesAmong(
    (args) => git.run(place, args),
    listed.map(({ path }) => prefix + path),
  );
  if (!found.ok) return found;
  const worktrees = found.value.map((path) => path.slice(prefix.length));
  const changes = listed.filter(({ path }) => !worktrees.includes(path));
  return { ok: true, value: { changes, worktrees } };
}

/**
 * Git believes what is written in its index. In a folder that somebody sent, that can track a file such as
 * `../.ssh/id_rsa` or `/etc/passwd`, and a commit would then contain it.
 */
export function leavesFolder(path: string, root: string): boolean {
  const isOnWindows = !root.startsWith('/');
  const names = path.split(isOnWindows ? /[/\\]/ : '/');
  // Windows drops the dots and spaces at the end of a name.
  const isParent = (name: string) => (isOnWindows ? /^\.\.[. ]*$/ : /^\.\.$/).test(name);
  const isRooted = isOnWindows ? isRootedPath(path) : path.startsWith('/');
  return isRooted || names.some(isParent) || passesGitFolder(names.join('/'));
}

/**
 * Each entry has two letters, a space and a path from the repository's root. For a renamed or copied file, the next
 * entry is its source.
 */
function parseChanges(output: string, prefix: string): FolderChange[] {
  const inFolder = (path = '') => (path.startsWith(prefix) ? path.slice(prefix.length) : '');
  const entries = output.split('\0');
  const changes: FolderChange[] = [];
  for (let at = 0; at < entries.length; at++) {
    const letters = entries[at]!.slice(0, 2);
    const path = inFolder(entries[at]!.slice(3));
    const source = /[RC]/.test(letters) ? inFolder(entries[++at]) : '';
    if (path === '') continue;
    const state = stateOf(letters);
    changes.push({ path, ...(state === 'renamed' && source !== '' && { previousPath: source }), state });
  }
  return changes;
}

function stateOf(letters: string): FolderChangeState {
  if (/U|AA|DD/.test(letters)) return 'conflicted';
  if (letters.includes('R')) return 'renamed';
  if (letters.includes('D')) return 'deleted';
  return /[?AC]/.test(letters) ? 'added' : 'changed';
}
