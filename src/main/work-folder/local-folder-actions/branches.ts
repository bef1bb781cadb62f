import type { FolderBranches } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderAnswer, LocalFolderRefusal } from '@velmora/core/platform/local-folder-answer';
import { COMMITS_ON_NO_BRANCH, LIST_COMMITS_ON_NO_BRANCH } from '../git/commits-on-no-branch';
import { type Git, PERSONS_STEP, runToTheEnd } from '../git/create-git';
import { type GitAnswer, outputOf } from '../git/git-answer';
import { switchFiles } from '../git/switch-files';
import type { FolderPlace } from '../places/folder-place';

export async function readBranches(git: Git, place: FolderPlace): Promise<LocalFolderAnswer<FolderBranches>> {
  const repository = await git.repositoryOf(place, 'read');
  if (!repository.ok) return repository;
  const branches = await localBranches(git, place);
  if (!branches.ok) return branches;

  const current = await branchOf(git, place);
  if (current.ok)
    return { ok: true, value: { current: current.value, detachedAt: null, branches: branches.value } };
  if (current.reason !== 'no_branch') return current;
  const head = await shortHeadOf(git, place);
  return head.ok
    ? { ok: true, value: { current: null, detachedAt: head.value, branches: branches.value } }
    : head;
}

export async function switchBranch(
  git: Git,
  place: FolderPlace,
  name: string,
): Promise<LocalFolderAnswer<null>> {
  const branches = await namedIn(git, place, name);
  if (!branches.ok) return branches;
  if (!branches.value.includes(name)) return { ok: false, reason: 'no_such_branch' };
  // Before the first commit, this command fails. There is then no commit that could be lost either.
  const left = await git.run(place, LIST_COMMITS_ON_NO_BRANCH);
  if (!left.ok) return left;
  if (left.value.code === 0 && outputOf(left.value) !== '')
    return { ok: false, reason: 'git_failed', message: COMMITS_ON_NO_BRANCH };
  return switchFiles((args, options) => git.run(place, args, options), [name], PERSONS_STEP);
}

/** Creates a branch at HEAD and switches to it. */
export async function makeBranch(
  git: Git,
  place: FolderPlace,
  name: string,
): Promise<LocalFolderAnswer<null>> {
  const branches = await namedIn(git, place, name);
  if (!branches.ok) return branches;
  if (branches.value.includes(name)) return { ok: false, reason: 'branch_exists' };
  const switched = await runToTheEnd(git, place, ['switch', '-c', name], PERSONS_STEP);
  return switched.ok ? { ok: true, value: null } : switched;
}

/** Returns the current branch's name. Refuses with `no_branch` while HEAD is detached. */
export async function branchOf(git: Git, place: FolderPlace): Promise<LocalFolderAnswer<string>> {
  const current = await git.run(place, ['symbolic-ref', '--quiet', 'HEAD']);
  if (!current.ok) return current;
  return current.value.code === 0
    ? { ok: true, value: outputOf(current.value).replace(/^refs\/heads\//, '') }
    : { ok: false, reason: 'no_branch' };
}

export const shortHeadOf = (git: Git, place: FolderPlace) =>
  readText(git, place, ['rev-parse', '--short', 'HEAD']);

export async function readText(
  git: Git,
  place: FolderPlace,
  args: readonly string[],
): Promise<GitAnswer<string>> {
  const ran = await runToTheEnd(git, place, args);
  return ran.ok ? { ok: true, value: outputOf(ran.value) } : ran;
}

/** Returns the local branches. Refuses if the folder has no repository or `name` is not a valid branch name. */
async function namedIn(git: Git, place: FolderPlace, name: string): Promise<LocalFolderAnswer<string[]>> {
  const badName = await checkName(git, place, name);
  if (badName) return badName;
  const repository = await git.repositoryOf(place, 'write');
  return repository.ok ? localBranches(git, place) : repository;
}

async function checkName(git: Git, place: FolderPlace, name: string): Promise<LocalFolderRefusal | null> {
  const bad = { ok: false, reason: 'bad_branch_name' } as const;
  // Git would interpret a name that starts with "-" as an option.
  if (name.trim() === '' || name.startsWith('-')) return bad;
  const checked = await git.run(place, ['check-ref-format', '--branch', name]);
  if (!checked.ok) return checked;
  return checked.value.code === 0 ? null : bad;
}

async function localBranches(git: Git, place: FolderPlace): Promise<GitAnswer<string[]>> {
  // The short form would return "heads/v1" for a branch with the same name as a tag.
  const listed = await readText(git, place, ['for-each-ref', '--format=%(refname:lstrip=2)', 'refs/heads']);
  return listed.ok ? { ok: true, value: listed.value.split('\n').filter(Boolean).sort() } : listed;
}
