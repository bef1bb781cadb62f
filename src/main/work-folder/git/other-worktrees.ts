import { type GitAnswer, gitFailed } from './git-answer';

type RunGit = (args: readonly string[]) => Promise<GitAnswer>;

/** `git status` lists untracked files one by one. It only lists a folder if that is a repository or a worktree. */
export const isRepositoryPath = (path: string) => path.endsWith('/');

/**
 * Returns those paths from the output of `git status` that are other worktrees of the same repository. They do not
 * count as changes and must never be committed.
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
