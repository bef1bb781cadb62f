import { type GitAnswer, gitFailed } from './git-answer';

type RunGit = (args: readonly string[]) => Promise<GitAnswer>;

/** `git status` lists each untracked file by itself. It only names a folder if that is a repository or a worktree. */
export const isRepositoryPath = (path: string) => path.endsWith('/');

/**
 * Returns which of the paths that `git status` lists, from the repository's root, are other worktrees of the same
 * repository. They are no change and must never be committed.
 */
export async function otherWorktreesAmong(
  run: RunGit,
  paths: readonly string[],
): Promise<GitAnswer<string[]>> {
  const folders = paths.filter(isRepositoryPath);
  if (folders.length === 0) return { ok: true, value: [] };
  const root = await linesOf(run, ['rev-parse', '--show-toplevel']);
  if (!root.ok) return root;
  const known = await linesOf(run, ['worktree', 'list', '--porcelain']);
  if (!known.ok) return known;
  const isWorktree = (path: string) => known.value.includes(`worktree ${root.value[0]}/${path.slice(0, -1)}`);
  return { ok: true, value: folders.filter(isWorktree) };
}

async function linesOf(run: RunGit, args: readonly string[]): Promise<GitAnswer<string[]>> {
  const ran = await run(args);
  if (!ran.ok) return ran;
  return ran.value.code === 0
    ? { ok: true, value: ran.value.stdout.toString().split('\n') }
    : gitFailed(ran.value);
}
