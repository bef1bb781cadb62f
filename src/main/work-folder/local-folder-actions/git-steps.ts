import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { gitHubRepositoryOf } from '@velmora/core/work-folder/github-repository';
import { type Git, PERSONS_STEP, runToTheEnd } from '../git/create-git';
import { type GitAnswer, outputOf } from '../git/git-answer';
import type { FolderPlace } from '../places/folder-place';
import { branchOf, readText } from './branches';

type TextAnswer = LocalFolderAnswer<string>;

/** Pushes the current branch with the person's own git sign-in. Returns the name of the remote branch. */
export async function pushBranch(git: Git, place: FolderPlace): Promise<TextAnswer> {
  const repository = await git.repositoryOf(place, 'write');
  if (!repository.ok) return repository;
  const branch = await branchOf(git, place);
  if (!branch.ok) return branch;
  const target = await pushTargetOf(git, place, branch.value);
  if (!target.ok) return target;
  if (target.value !== null) {
    const pushed = await runToTheEnd(git, place, ['push', '--quiet'], PERSONS_STEP);
    return pushed.ok ? { ok: true, value: target.value.slice(REMOTES.length) } : pushed;
  }

  const origin = await addressOf(git, place);
  if (!origin.ok) return origin;
  const head = await git.run(place, ['rev-parse', '--quiet', '--verify', 'HEAD']);
  if (!head.ok) return head;
  const toOrigin = ['push', '--quiet', '--set-upstream', 'origin', 'HEAD'];
  const pushed = await runToTheEnd(git, place, toOrigin, PERSONS_STEP);
  if (!pushed.ok) return pushed;
  // In a clone of a single branch, git does not record pushes of other branches, so this does.
  await git.run(place, ['update-ref', branchAtOrigin(branch.value), outputOf(head.value)]);
  return { ok: true, value: `origin/${branch.value}` };
}

const REMOTES = 'refs/remotes/';
const branchAtOrigin = (branch: string) => `${REMOTES}origin/${branch}`;

/** Returns the address of the GitHub page that creates a pull request for the current branch. */
export async function pullRequestAddressOf(
  git: Git,
  place: FolderPlace,
  gitHubBase: string,
): Promise<TextAnswer> {
  const repository = await git.repositoryOf(place, 'read');
  if (!repository.ok) return repository;
  const origin = await addressOf(git, place);
  if (!origin.ok) return origin;
  const onGitHub = gitHubRepositoryOf(origin.value, gitHubBase);
  if (onGitHub === null) return { ok: false, reason: 'not_github' };

  const branch = await branchOf(git, place);
  if (!branch.ok) return branch;
  const target = await pushTargetOf(git, place, branch.value);
  if (!target.ok) return target;
  const pushed = target.value ?? branchAtOrigin(branch.value);
  const held = await git.run(place, ['show-ref', '--verify', '--quiet', pushed]);
  if (!held.ok) return held;
  if (held.value.code !== 0) return { ok: false, reason: 'no_upstream' };
  const ahead = await readText(git, place, ['rev-list', '--count', `${pushed}..HEAD`]);
  if (!ahead.ok) return ahead;
  if (ahead.value !== '0') return { ok: false, reason: 'unpushed_commits' };

  const remote = await addressOf(git, place, pushed.split('/')[2]);
  if (!remote.ok) return remote;
  const holder = gitHubRepositoryOf(remote.value, gitHubBase) ?? onGitHub;
  const owner = holder === onGitHub ? '' : holder.replace(/\/.*/, ':');
  return {
    ok: true,
    value: `${gitHubBase}/${onGitHub}/compare/${owner}${encodeURIComponent(branch.value)}?expand=1`,
  };
}

/**
 * Returns the remote branch to which a plain `git push` would push, or null if it would fail. It fails before the
 * first push, and for a branch that was created from `origin/main`, because its upstream has another name.
 */
async function pushTargetOf(git: Git, place: FolderPlace, branch: string): Promise<GitAnswer<string | null>> {
  const named = await git.run(place, ['rev-parse', '--symbolic-full-name', '@{push}']);
  if (!named.ok) return named;
  const target = named.value.code === 0 ? outputOf(named.value) : '';
  if (target.startsWith(REMOTES)) return { ok: true, value: target };

  // Git names no target if the person's settings send the pushes to another remote, such as their fork.
  const format = '--format=%(push:remotename) %(upstream:remotename)';
  const remotes = await readText(git, place, ['for-each-ref', format, `refs/heads/${branch}`]);
  if (!remotes.ok) return remotes;
  const [pushedTo, takenFrom = 'origin'] = remotes.value.split(' ');
  const isFork = Boolean(pushedTo) && pushedTo !== takenFrom;
  return { ok: true, value: isFork ? `${REMOTES}${pushedTo}/${branch}` : null };
}

async function addressOf(git: Git, place: FolderPlace, remote = 'origin'): Promise<TextAnswer> {
  const address = await git.run(place, ['remote', 'get-url', remote]);
  if (!address.ok) return address;
  return address.value.code === 0
    ? { ok: true, value: outputOf(address.value) }
    : { ok: false, reason: 'no_remote' };
}
