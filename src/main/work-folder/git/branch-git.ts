import type { FolderPlace } from '../places/folder-place';
import type { ProgramHost } from '../programs/program-host';
import { createGit, type Git, type GitOptions } from './create-git';
import { type GitAnswer, gitFailed, outputOf } from './git-answer';
import { namesOf, switchFiles } from './switch-files';

/**
 * Runs the git commands of one request that creates a branch. All commands share one time limit. A running command is
 * never cancelled, because an interrupted switch would leave the files of two branches. After a cancel, the next
 * command throws.
 */
export interface BranchGit {
  repositoryOf(): ReturnType<Git['repositoryOf']>;
  read(args: readonly string[], options?: Pick<GitOptions, 'mostBytes'>): Promise<GitAnswer>;
  /**
   * Creates a branch and switches to it. The person was not asked whether the repository's programs may run, so no
   * hook runs, and filters only run for the files that the branch changes.
   */
  switchToNew(name: string, baseRef: string): Promise<GitAnswer<null>>;
  /** Whether the reference exists. */
  holds(ref: string): Promise<GitAnswer<boolean>>;
  /** Returns the default branch as the repository knows it now, without fetching. */
  baseOf(): Promise<GitAnswer<{ ref: string; name: string } | null>>;
  /** Whether the folder exists in the commit to which the reference points. */
  holdsFolder(ref: string, prefix: string): Promise<GitAnswer<boolean>>;
  /** Whether another branch prevents this name. Git cannot have both `a` and `a/b`. */
  clashesWithABranch(name: string): Promise<GitAnswer<boolean>>;
  /** Whether the name is valid. Also false for a name that git would replace with another one, such as `@{-1}`. */
  takesName(name: string): Promise<GitAnswer<boolean>>;
}

const ORIGIN_BRANCHES = 'refs/remotes/origin/';
const DEFAULT_BRANCH_NAMES = ['main', 'master'];
/**
 * Lists the changed files of Git LFS, which commits a small text in place of each file. Here it may download nothing,
 * so a switch would replace the person's pictures with such texts.
 */
const CHANGED_LFS_FILES = [
  ...['diff-tree', '-r', '-z', '--name-only', '--diff-filter=d', '-G^oid sha256:[0-9a-f]{64}$'],
];
const notDownloaded = (files: readonly string[]) =>
  `這些檔案放在 Git LFS，切換後會變成文字，所以沒有建立分支：${namesOf(files)}\n請先自己切換到預設分支，再試一次。`;
/** Git's exit code if a reference does not exist. */
const NO_SUCH_REFERENCE = 1;

export function branchGitOf(
  { host, seconds }: { host: ProgramHost; seconds: number },
  place: FolderPlace,
  signal: AbortSignal,
): BranchGit {
  const git = createGit({ host, mostSeconds: seconds });
  const endsAt = host.timers.now() + seconds * 1000;

  const secondsLeft = () => (endsAt - host.timers.now()) / 1000;

  async function read(args: readonly string[], options?: GitOptions): Promise<GitAnswer> {
    signal.throwIfAborted();
    const mostSeconds = secondsLeft();
    return mostSeconds > 0
      ? git.run(place, args, { ...options, mostSeconds })
      : { ok: false, reason: 'timed_out' };
  }

  /** Returns the command's output, or null if the reference does not exist. */
  async function lookUp(args: readonly string[]): Promise<GitAnswer<string | null>> {
    const ran = await read(args);
    if (!ran.ok) return ran;
    if (ran.value.code === NO_SUCH_REFERENCE) return { ok: true, value: null };
    return ran.value.code === 0 ? { ok: true, value: outputOf(ran.value) } : gitFailed(ran.value);
  }

  async function holds(ref: string): Promise<GitAnswer<boolean>> {
    const found = await lookUp(['show-ref', '--verify', '--quiet', ref]);
    return found.ok ? { ok: true, value: found.value !== null } : found;
  }

  return {
    read,
    async switchToNew(name, baseRef) {
      const trees = await read(['rev-parse', '--quiet', 'HEAD^{tree}', `${baseRef}^{tree}`]);
      if (!trees.ok) return trees;
      const [here = '', there = ''] = outputOf(trees.value).split('\n');
      const inLfs = await read([...CHANGED_LFS_FILES, here, there]);
      if (!inLfs.ok) return inLfs;
      if (inLfs.value.stdout.length > 0) {
        const files = inLfs.value.stdout.toString().split('\0').filter(Boolean);
        return { ok: false, reason: 'git_failed', message: notDownloaded(files) };
      }
      const mostSeconds = secondsLeft();
      if (mostSeconds <= 0) return { ok: false, reason: 'timed_out' };
      signal.throwIfAborted();
      // `read` is not used here, because neither a cancel nor the time limit may prevent the check of the written
      // files.
      return switchFiles(
        (args, options) => git.run(place, args, options),
        ['--no-track', '-c', name, baseRef],
        {
          programs: here === there ? 'none' : 'of_written_files',
          outputMayBeCut: true,
          mostSeconds,
          created: name,
        },
      );
    },
    holds,
    repositoryOf() {
      signal.throwIfAborted();
      return git.repositoryOf(place, 'write');
    },
    async baseOf() {
      const originHead = await lookUp(['symbolic-ref', '--quiet', `${ORIGIN_BRANCHES}HEAD`]);
      if (!originHead.ok) return originHead;
      for (const base of baseCandidates(originHead.value)) {
        const held = await holds(base.ref);
        if (!held.ok) return held;
        if (held.value) return { ok: true, value: base };
      }
      return { ok: true, value: null };
    },
    async holdsFolder(ref, prefix) {
      if (prefix === '') return { ok: true, value: true };
      const listed = await read(['ls-tree', '--full-tree', '-d', ref, '--', prefix.replace(/\/+$/, '')]);
      if (!listed.ok) return listed;
      return listed.value.code === 0
        ? { ok: true, value: listed.value.stdout.length > 0 }
        : gitFailed(listed.value);
    },
    async clashesWithABranch(name) {
      const listed = await lookUp(['for-each-ref', '--format=%(refname:lstrip=2)', 'refs/heads']);
      if (!listed.ok) return listed;
      const clashes = (branch: string) => branch.startsWith(`${name}/`) || name.startsWith(`${branch}/`);
      return { ok: true, value: listed.value?.split('\n').some(clashes) ?? false };
    },
    async takesName(name) {
      const ran = await read(['check-ref-format', '--branch', name]);
      return ran.ok ? { ok: true, value: ran.value.code === 0 && outputOf(ran.value) === name } : ran;
    },
  };
}

function baseCandidates(originHead: string | null): { ref: string; name: string }[] {
  const named = originHead?.startsWith(ORIGIN_BRANCHES) ? originHead.slice(ORIGIN_BRANCHES.length) : '';
  return [...new Set([named, ...DEFAULT_BRANCH_NAMES])]
    .filter((name) => name !== '' && !name.startsWith('-'))
    .flatMap((name) => [
      { ref: `refs/heads/${name}`, name },
      { ref: ORIGIN_BRANCHES + name, name: `origin/${name}` },
    ]);
}
