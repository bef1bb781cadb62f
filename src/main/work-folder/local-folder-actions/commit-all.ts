import { pathsOfChanges } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { type Git, type GitOptions, PERSONS_STEP, runToTheEnd } from '../git/create-git';
import { type GitAnswer, type GitFailure, gitFailed, outputOf } from '../git/git-answer';
import { withIndexKept } from '../git/keep-index';
import { isRepositoryPath } from '../git/other-worktrees';
import { TRACKED_STATUS } from '../git/plain-status';
import type { FolderPlace } from '../places/folder-place';
import { shortHeadOf } from './branches';
import { readStatus } from './read-changes';

export const MERGE_HAS_CHANGES_OUTSIDE =
  '合併還沒完成，而且這個資料夾以外也有已暫存的變更。請在儲存庫的最上層資料夾完成合併。';
export const conflictMarksMessage = (files: readonly string[]) =>
  `這些檔案還留著衝突標記，請先解決衝突：${files.slice(0, MOST_NAMED_FILES).join('、')}`;
export const binaryConflictMessage = (files: readonly string[]) =>
  `這些檔案兩邊都改過，git 無法合併，現在只有其中一邊的內容：${files.slice(0, MOST_NAMED_FILES).join('、')}。請先用 git checkout --ours 或 --theirs 選一邊，再用 git add 標示為已解決。`;
export const innerRepositoriesMessage = (folders: readonly string[]) =>
  `這些資料夾是另外的 git 儲存庫，commit 不會包含裡面的檔案：${folders.slice(0, MOST_NAMED_FILES).join('、')}。請把它們加進 .gitignore，或是移到這個資料夾外面。`;
const MOST_NAMED_FILES = 5;

const CONFLICT_MARK = '^(<{7}|[|]{7}|>{7})( |$)';
/** The exit code of `git grep` if no file matches. */
const NO_MATCH = 1;

/**
 * Commits every change of the folder, but nothing else of a larger repository. Returns the commit's short id.
 *
 * Commits what is staged, and never runs `git commit -- .`. A file, such as one with secrets, may have been removed
 * from the index but still exist in the folder. That command would commit its content.
 */
export async function commitAll(
  git: Git,
  place: FolderPlace,
  message: string,
  shownPaths?: readonly string[],
): Promise<LocalFolderAnswer<string>> {
  if (message.trim() === '') return { ok: false, reason: 'empty_message' };
  const prefix = await git.repositoryOf(place, 'write');
  if (!prefix.ok) return prefix;
  // Adding files marks every conflict as resolved, so this check must come first.
  const conflict = await openConflict(git, place);
  if (!conflict.ok) return conflict;
  if (conflict.value !== null) return gitFailedWith(conflict.value);
  // If the folder contains another repository, git commits only the name of its last commit, and no files.
  const status = await readStatus(git, place, prefix.value);
  if (!status.ok) return status;
  const repositories = status.value.changes.map(({ path }) => path).filter(isRepositoryPath);
  if (repositories.length > 0) return gitFailedWith(innerRepositoriesMessage(repositories));

  const found = new Set(pathsOfChanges(status.value.changes));
  const shown = new Set(shownPaths ?? found);
  if (shown.size !== found.size || ![...found].every((path) => shown.has(path))) return CHANGES_DIFFER;

  const isMerging = await hasUnfinishedMerge(git, place);
  if (!isMerging.ok) return isMerging;
  const withoutWorktrees = status.value.worktrees.map((path) => `:(exclude,literal)${path}`);
  const add = ['add', '-A', '--', '.', ...withoutWorktrees];

  return withIndexKept(git, place, async () => {
    const added = await runToTheEnd(git, place, add, PERSONS_STEP);
    if (!added.ok) return added;
    const staged = await stagedPaths(git, place);
    if (!staged.ok) return staged;
    // A running program may have written more files meanwhile, such as one with secrets.
    if (shownPaths && !staged.value.every((path) => shown.has(path))) return CHANGES_DIFFER;
    // A merge is committed even if its result is the same as the branch before.
    if (staged.value.length === 0 && !isMerging.value) return { ok: false, reason: 'nothing_to_commit' };

    const stagedElsewhere = await hasStagedChangesOutside(git, place, prefix.value);
    if (!stagedElsewhere.ok) return stagedElsewhere;
    if (stagedElsewhere.value && isMerging.value) return gitFailedWith(MERGE_HAS_CHANGES_OUTSIDE);
    const commit = ['commit', '--quiet', '-m', message.trim()];
    const committed = stagedElsewhere.value
      ? await commitFolderAlone(git, place, prefix.value, commit)
      : await runToTheEnd(git, place, commit, PERSONS_STEP);
    return committed.ok ? shortHeadOf(git, place) : committed;
  });
}

const CHANGES_DIFFER = { ok: false, reason: 'changes_differ' } as const;
const gitFailedWith = (message: string): GitFailure => ({ ok: false, reason: 'git_failed', message });

/** Returns a message with the files of the folder that have an unresolved conflict, or null if there are none. */
async function openConflict(git: Git, place: FolderPlace): Promise<GitAnswer<string | null>> {
  const listed = await runToTheEnd(git, place, ['ls-files', '--unmerged', '--eol', '-z', '--', '.']);
  if (!listed.ok) return listed;
  const sides = namesIn(listed.value.stdout).map(sideOf);
  if (sides.length === 0) return { ok: true, value: null };

  const search = ['grep', '--no-recurse-submodules', '--files-with-matches', '-z', '--text', '-E'];
  const found = await git.run(place, [...search, '-e', CONFLICT_MARK, '--', '.']);
  if (!found.ok) return found;
  if (found.value.code !== 0 && found.value.code !== NO_MATCH) return gitFailed(found.value);
  const marked = namesIn(found.value.stdout).filter((name) => sides.some((side) => side.name === name));
  if (marked.length > 0) return { ok: true, value: conflictMarksMessage(marked) };

  // Git cannot mark a conflict in a binary file. It keeps our version, and theirs would be lost without notice.
  const has = (stage: string, name: string) =>
    sides.some((side) => side.stage === stage && side.name === name);
  const binary = sides.flatMap(({ name, stage, isBinary }) =>
    isBinary && stage === OURS && has(THEIRS, name) ? [name] : [],
  );
  if (binary.length === 0) return { ok: true, value: null };
  const compare = ['diff', '--no-ext-diff', '--no-textconv', '--ours', '--diff-filter=MTD', '--name-only'];
  // Reading does not update the index, so git may also list files whose content has not changed.
  const changed = await runToTheEnd(git, place, [...compare, '--relative', '-z', '--', '.'], {
    programs: 'all',
  });
  if (!changed.ok) return changed;
  const resolved = namesIn(changed.value.stdout);
  const left = binary.filter((name) => !resolved.includes(name));
  return { ok: true, value: left.length > 0 ? binaryConflictMessage(left) : null };
}

const OURS = '2';
const THEIRS = '3';

/** An entry has the mode, the object and the stage, then the type of line endings, then the name. */
function sideOf(entry: string) {
  const [object = '', lines = '', ...name] = entry.split('\t');
  return { name: name.join('\t'), stage: object.slice(-1), isBinary: lines.includes('w/-text') };
}

async function hasUnfinishedMerge(git: Git, place: FolderPlace): Promise<GitAnswer<boolean>> {
  const head = await git.run(place, ['rev-parse', '--quiet', '--verify', 'MERGE_HEAD']);
  return head.ok ? { ok: true, value: head.value.code === 0 } : head;
}

async function stagedPaths(git: Git, place: FolderPlace): Promise<GitAnswer<string[]>> {
  const plainDiff = ['diff', '--cached', '--no-ext-diff', '--no-textconv', '--no-renames'];
  const staged = await runToTheEnd(git, place, [...plainDiff, '--name-only', '--relative', '-z', '--', '.']);
  return staged.ok ? { ok: true, value: namesIn(staged.value.stdout) } : staged;
}

async function hasStagedChangesOutside(
  git: Git,
  place: FolderPlace,
  prefix: string,
): Promise<GitAnswer<boolean>> {
  if (prefix === '') return { ok: true, value: false };
  const listed = await runToTheEnd(git, place, TRACKED_STATUS);
  if (!listed.ok) return listed;
  // The first letter is the staged change, and the path is relative to the repository's root.
  const isOutside = (entry: string) => !entry.startsWith(' ') && !entry.slice(3).startsWith(prefix);
  return { ok: true, value: namesIn(listed.value.stdout).some(isOutside) };
}

/** Commits with a separate index. It has the content of the last commit, but for this folder the staged content. */
async function commitFolderAlone(
  git: Git,
  place: FolderPlace,
  prefix: string,
  commit: readonly string[],
): Promise<GitAnswer> {
  const indexedFiles = await runToTheEnd(git, place, ['ls-files', '--cached', '--', '.'], { mostBytes: 1 });
  if (!indexedFiles.ok) return indexedFiles;
  const head = await git.run(place, ['rev-parse', '--quiet', '--verify', 'HEAD']);
  if (!head.ok) return head;
  const steps = [
    head.value.code === 0 ? ['read-tree', 'HEAD'] : ['read-tree', '--empty'],
    ['rm', '-r', '-f', '--cached', '--quiet', '--ignore-unmatch', '--', '.'],
  ];
  // If the folder's only staged changes are deletions of all its files, git has no tree for it.
  if (indexedFiles.value.stdout.length > 0) {
    const tree = await runToTheEnd(git, place, ['write-tree', `--prefix=${prefix}`]);
    if (!tree.ok) return tree;
    steps.push(['read-tree', `--prefix=${prefix}`, outputOf(tree.value)]);
  }

  const scratch = await place.makeScratchFolder();
  try {
    const options: GitOptions = { ...PERSONS_STEP, indexFile: `${scratch.path}/index` };
    for (const step of steps) {
      const done = await runToTheEnd(git, place, step, options);
      if (!done.ok) return done;
    }
    return await runToTheEnd(git, place, commit, options);
  } finally {
    await scratch.remove();
  }
}

const namesIn = (output: Buffer) => output.toString().split('\0').filter(Boolean);
