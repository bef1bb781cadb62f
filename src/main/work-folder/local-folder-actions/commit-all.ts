import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { type Git, type GitOptions, PERSONS_STEP, runToTheEnd } from '../git/create-git';
import { type GitAnswer, type GitFailure, outputOf } from '../git/git-answer';
import { isRepositoryPath } from '../git/other-worktrees';
import { SUBMODULES_BY_COMMIT } from '../git/plain-status';
import type { FolderPlace } from '../places/folder-place';
import { shortHeadOf } from './branches';
import { readStatus } from './read-changes';

export const MERGE_REACHES_FURTHER =
  '合併還沒完成，而且這個資料夾以外也有已暫存的變更。請在儲存庫的最上層資料夾完成合併。';
export const marksLeftIn = (files: readonly string[]) =>
  `這些檔案還留著衝突標記，請先解決衝突：${files.slice(0, MOST_NAMED_FILES).join('、')}`;
export const oneSideLeftIn = (files: readonly string[]) =>
  `這些檔案兩邊都改過，git 無法合併，現在只有其中一邊的內容：${files.slice(0, MOST_NAMED_FILES).join('、')}。請先用 git checkout --ours 或 --theirs 選一邊，再用 git add 標示為已解決。`;
export const repositoriesIn = (folders: readonly string[]) =>
  `這些資料夾是另外的 git 儲存庫，commit 不會包含裡面的檔案：${folders.slice(0, MOST_NAMED_FILES).join('、')}。請把它們加進 .gitignore，或是移到這個資料夾外面。`;
const MOST_NAMED_FILES = 5;

const CONFLICT_MARK = '^(<{7}|[|]{7}|>{7})( |$)';
/** What `git grep` exits with when no file matches. */
const NO_MATCH = 1;

/**
 * Commits every change of the folder, and nothing else of a larger repository. Returns the commit's short id.
 *
 * What is staged is committed, never `-- .`: for a file that was taken out of the index and still lies in the folder,
 * such as a file of secrets, git would take that path to mean the file's content.
 */
export async function commitAll(
  git: Git,
  place: FolderPlace,
  message: string,
): Promise<LocalFolderAnswer<string>> {
  if (message.trim() === '') return { ok: false, reason: 'empty_message' };
  const prefix = await git.repositoryOf(place);
  if (!prefix.ok) return prefix;
  // Adding marks every conflict as resolved, so this comes first.
  const conflict = await openConflict(git, place);
  if (!conflict.ok) return conflict;
  if (conflict.value !== null) return gitFailedWith(conflict.value);
  // Of a repository in the folder, git commits no files, only the name of its last commit.
  const status = await readStatus(git, place);
  if (!status.ok) return status;
  const repositories = status.value.changes.map(({ path }) => path).filter(isRepositoryPath);
  if (repositories.length > 0) return gitFailedWith(repositoriesIn(repositories));

  const isMerging = await merges(git, place);
  if (!isMerging.ok) return isMerging;
  const withoutWorktrees = status.value.worktrees.map((path) => `:(exclude,literal)${path}`);
  const add = ['add', '-A', '--', '.', ...withoutWorktrees];
  const added = await runToTheEnd(git, place, add, PERSONS_STEP);
  if (!added.ok) return added;
  const staged = await stagesAnything(git, place);
  if (!staged.ok) return staged;
  // A merge is committed even when it was resolved to what the branch held before.
  if (!staged.value && !isMerging.value) return { ok: false, reason: 'nothing_to_commit' };

  const stagedElsewhere = await stagesOutside(git, place, prefix.value);
  if (!stagedElsewhere.ok) return stagedElsewhere;
  if (stagedElsewhere.value && isMerging.value) return gitFailedWith(MERGE_REACHES_FURTHER);
  const commit = ['commit', '--quiet', '-m', message.trim()];
  const committed = stagedElsewhere.value
    ? await commitFolderAlone(git, place, prefix.value, commit)
    : await runToTheEnd(git, place, commit, PERSONS_STEP);
  return committed.ok ? shortHeadOf(git, place) : committed;
}

const gitFailedWith = (message: string): GitFailure => ({ ok: false, reason: 'git_failed', message });

/** Says which files of the folder have a conflict that nobody has resolved yet, or null. */
async function openConflict(git: Git, place: FolderPlace): Promise<GitAnswer<string | null>> {
  const listed = await runToTheEnd(git, place, ['ls-files', '--unmerged', '--eol', '-z', '--', '.']);
  if (!listed.ok) return listed;
  const sides = namesIn(listed.value.stdout).map(sideOf);
  if (sides.length === 0) return { ok: true, value: null };

  const search = ['grep', '--no-recurse-submodules', '--files-with-matches', '-z', '--text', '-E'];
  const found = await git.run(place, [...search, '-e', CONFLICT_MARK, '--', '.']);
  if (!found.ok) return found;
  if (found.value.code !== 0 && found.value.code !== NO_MATCH) return gitFailedWith(found.value.stderr);
  const marked = namesIn(found.value.stdout).filter((name) => sides.some((side) => side.name === name));
  if (marked.length > 0) return { ok: true, value: marksLeftIn(marked) };

  // Git writes no marks into a binary file. It leaves our side's there, and theirs would be lost without a word.
  const has = (stage: string, name: string) =>
    sides.some((side) => side.stage === stage && side.name === name);
  const binary = sides.flatMap(({ name, stage, isBinary }) =>
    isBinary && stage === OURS && has(THEIRS, name) ? [name] : [],
  );
  if (binary.length === 0) return { ok: true, value: null };
  const compare = ['diff', '--no-ext-diff', '--no-textconv', '--ours', '--diff-filter=MTD', '--name-only'];
  // A plain read does not refresh the index. Git would then also list the files whose content is still the same.
  const changed = await runToTheEnd(git, place, [...compare, '--relative', '-z', '--', '.'], {
    programs: 'all',
  });
  if (!changed.ok) return changed;
  const resolved = namesIn(changed.value.stdout);
  const left = binary.filter((name) => !resolved.includes(name));
  return { ok: true, value: left.length > 0 ? oneSideLeftIn(left) : null };
}

const OURS = '2';
const THEIRS = '3';

/** An entry holds the mode, the object and the stage; then what kind of lines the file has; then its name. */
function sideOf(entry: string) {
  const [object = '', lines = '', ...name] = entry.split('\t');
  return { name: name.join('\t'), stage: object.slice(-1), isBinary: lines.includes('w/-text') };
}

async function merges(git: Git, place: FolderPlace): Promise<GitAnswer<boolean>> {
  const head = await git.run(place, ['rev-parse', '--quiet', '--verify', 'MERGE_HEAD']);
  return head.ok ? { ok: true, value: head.value.code === 0 } : head;
}

async function stagesAnything(git: Git, place: FolderPlace): Promise<GitAnswer<boolean>> {
  const plainDiff = ['diff', '--cached', '--quiet', '--no-ext-diff', '--no-textconv'];
  const staged = await git.run(place, [...plainDiff, '--', '.']);
  return staged.ok ? { ok: true, value: staged.value.code !== 0 } : staged;
}

async function stagesOutside(git: Git, place: FolderPlace, prefix: string): Promise<GitAnswer<boolean>> {
  if (prefix === '') return { ok: true, value: false };
  const status = ['status', '--porcelain=v1', '-z', '--no-renames', '--untracked-files=no'];
  const listed = await runToTheEnd(git, place, [...status, SUBMODULES_BY_COMMIT]);
  if (!listed.ok) return listed;
  // The first letter tells what is staged, and the path begins at the repository's root.
  const isOutside = (entry: string) => !entry.startsWith(' ') && !entry.slice(3).startsWith(prefix);
  return { ok: true, value: namesIn(listed.value.stdout).some(isOutside) };
}

/** Commits from an index of its own, which holds the last commit with what the folder stages in its place. */
async function commitFolderAlone(
  git: Git,
  place: FolderPlace,
  prefix: string,
  commit: readonly string[],
): Promise<GitAnswer> {
  const held = await runToTheEnd(git, place, ['ls-files', '--cached', '--', '.'], { mostBytes: 1 });
  if (!held.ok) return held;
  const head = await git.run(place, ['rev-parse', '--quiet', '--verify', 'HEAD']);
  if (!head.ok) return head;
  const steps = [
    head.value.code === 0 ? ['read-tree', 'HEAD'] : ['read-tree', '--empty'],
    ['rm', '-r', '-f', '--cached', '--quiet', '--ignore-unmatch', '--', '.'],
  ];
  // Git has no tree for a folder that stages nothing but deletions.
  if (held.value.stdout.length > 0) {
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
