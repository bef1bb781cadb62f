import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { gitHubRepositoryOf } from '@velmora/core/work-folder/github-repository';
import { type Git, PERSONS_STEP, runToTheEnd } from '../git/create-git';
import { type GitAnswer, outputOf } from '../git/git-answer';
import type { FolderPlace } from '../places/folder-place';
import { branchOf, readText } from './branches';

type TextAnswer = LocalFolderAnswer<string>;

/** Pushes the current branch, signed in as the person's own git is. Returns the upstream that it went to. */
export async function pushBranch(git: Git, place: FolderPlace): Promise<TextAnswer> {
  const repository = await git.repositoryOf(place);
  if (!repository.ok) return repository;
  const branch = await branchOf(git, place);
  if (!branch.ok) return branch;
  const upstream = await upstreamOf(git, place);
  if (!upstream.ok) return upstream;

  if (upstream.value === null) {
    const origin = await originOf(git, place);
    if (!origin.ok) return origin;
  }
  const target = upstream.value === null ? ['--set-upstream', 'origin', 'HEAD'] : [];
  const pushed = await runToTheEnd(git, place, ['push', '--quiet', ...target], PERSONS_STEP);
  if (!pushed.ok) return pushed;

  const after = await upstreamOf(git, place);
  return { ok: true, value: (after.ok && after.value) || `origin/${branch.value}` };
}

/** The address of GitHub's page that opens a pull request of the current branch. */
export async function pullRequestAddressOf(
  git: Git,
  place: FolderPlace,
  gitHubBase: string,
): Promise<TextAnswer> {
  const repository = await git.repositoryOf(place);
  if (!repository.ok) return repository;
  const origin = await originOf(git, place);
  if (!origin.ok) return origin;
  const onGitHub = gitHubRepositoryOf(origin.value, gitHubBase);
  if (onGitHub === null) return { ok: false, reason: 'not_github' };

  const branch = await branchOf(git, place);
  if (!branch.ok) return branch;
  const upstream = await upstreamOf(git, place);
  if (!upstream.ok) return upstream;
  if (upstream.value === null) return { ok: false, reason: 'no_upstream' };
  const ahead = await readText(git, place, ['rev-list', '--count', '@{u}..HEAD']);
  if (!ahead.ok) return ahead;
  if (ahead.value !== '0') return { ok: false, reason: 'unpushed_commits' };

  return {
    ok: true,
    value: `${gitHubBase}/${onGitHub}/compare/${encodeURIComponent(branch.value)}?expand=1`,
  };
}

async function upstreamOf(git: Git, place: FolderPlace): Promise<GitAnswer<string | null>> {
  const named = await git.run(place, ['rev-parse', '--abbrev-ref', '--symbolic-full-name', '@{u}']);
  return named.ok ? { ok: true, value: named.value.code === 0 ? outputOf(named.value) : null } : named;
}

async function originOf(git: Git, place: FolderPlace): Promise<TextAnswer> {
  const address = await git.run(place, ['remote', 'get-url', 'origin']);
  if (!address.ok) return address;
  return address.value.code === 0
    ? { ok: true, value: outputOf(address.value) }
    : { ok: false, reason: 'no_remote' };
}
