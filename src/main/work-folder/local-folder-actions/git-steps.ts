import type { LocalFolderAnswer } from '@velmora/core/platform/local-folder-answer';
import { gitHubRepositoryOf } from '@velmora/core/work-folder/github-repository';
import { type Git, PERSONS_STEP, runToTheEnd } from '../git/create-git';
import { type GitAnswer, outputOf } from '../git/git-answer';
import type { FolderPlace } from '../places/folder-place';
import { branchOf, readText, shortHeadOf } from './branches';

type TextAnswer = LocalFolderAnswer<string>;

/** Commits every change of the folder, and nothing else of a larger repository. Returns the commit's short id. */
export async function commitAll(git: Git, place: FolderPlace, message: string): Promise<TextAnswer> {
  if (message.trim() === '') return { ok: false, reason: 'empty_message' };
  const repository = await git.repositoryOf(place);
  if (!repository.ok) return repository;

  // Git refuses this commit during a merge. Adding first would only mark the open conflicts as resolved.
  if (!(await isMerging(git, place))) {
    const staged = await stageAll(git, place);
    if (!staged.ok) return staged;
  }
  const committed = await runToTheEnd(
    git,
    place,
    ['commit', '--quiet', '-m', message.trim(), '--', '.'],
    PERSONS_STEP,
  );
  return committed.ok ? shortHeadOf(git, place) : committed;
}

async function stageAll(git: Git, place: FolderPlace): Promise<LocalFolderAnswer<null>> {
  const added = await runToTheEnd(git, place, ['add', '-A', '--', '.'], PERSONS_STEP);
  if (!added.ok) return added;
  const staged = await git.run(place, [
    'diff',
    '--cached',
    '--quiet',
    '--no-ext-diff',
    '--no-textconv',
    '--',
    '.',
  ]);
  if (!staged.ok) return staged;
  return staged.value.code === 0 ? { ok: false, reason: 'nothing_to_commit' } : { ok: true, value: null };
}

async function isMerging(git: Git, place: FolderPlace): Promise<boolean> {
  for (const head of ['MERGE_HEAD', 'CHERRY_PICK_HEAD']) {
    const found = await git.run(place, ['rev-parse', '--quiet', '--verify', head]);
    if (found.ok && found.value.code === 0) return true;
  }
  return false;
}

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
