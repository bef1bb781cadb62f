import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { done, failed, refused } from '../../signed-requests/request-answers';
import type { ProgramHost } from '../programs/program-host';
import { folderKind } from '../runner/folder-kind';
import { type BranchGit, branchGitOf } from './branch-git';
import { COMMITS_ON_NO_BRANCH, LIST_COMMITS_ON_NO_BRANCH } from './commits-on-no-branch';
import { type GitAnswer, type GitFailure, gitFailed, messageForAgent, outputOf } from './git-answer';
import { otherWorktreesAmong } from './other-worktrees';
import { PLAIN_STATUS } from './plain-status';

const MAKE_BRANCH_SECONDS = 50;
/** More than the worktrees of any repository need in a list of changes. */
const MOST_WORKTREES_BYTES = 64 * 1024;

/** Creates a Coding Conversation's branch from the default branch, and switches to it. */
export function createMakeBranch({
  host,
  seconds = MAKE_BRANCH_SECONDS,
}: {
  host: ProgramHost;
  seconds?: number;
}) {
  return folderKind('make_branch', ({ name }, place, signal) =>
    makeBranch(branchGitOf({ host, seconds }, place, signal), name),
  );
}

async function makeBranch(git: BranchGit, name: string): Promise<RequestAnswer> {
  const prefix = await git.repositoryOf();
  if (!prefix.ok) return prefix.reason === 'not_a_repository' ? refused(prefix.reason) : failureOf(prefix);

  const hasChanges = await changesAnything(git);
  if (!hasChanges.ok) return failureOf(hasChanges);
  if (hasChanges.value) return refused('uncommitted_changes');

  const left = await git.read(LIST_COMMITS_ON_NO_BRANCH);
  if (!left.ok) return failureOf(left);
  if (left.value.code === 0 && outputOf(left.value) !== '')
    return failed('git_failed', { message: COMMITS_ON_NO_BRANCH });

  const base = await git.baseOf();
  if (!base.ok) return failureOf(base);
  if (!base.value) return refused('no_default_branch');

  const keepsFolder = await git.holdsFolder(base.value.ref, prefix.value);
  if (!keepsFolder.ok) return failureOf(keepsFolder);
  if (!keepsFolder.value) return refused('folder_not_on_default_branch');

  const takesName = await git.takesName(name);
  if (!takesName.ok) return failureOf(takesName);
  if (!takesName.value) return refused('bad_branch_name');

  const exists = await git.holds(`refs/heads/${name}`);
  if (!exists.ok) return failureOf(exists);
  if (exists.value) return refused('branch_exists');

  // Git would only notice this after it has replaced the files, and would leave them so on the old branch.
  const clashes = await git.clashesWithABranch(name);
  if (!clashes.ok) return failureOf(clashes);
  if (clashes.value) return refused('bad_branch_name');

  const switched = await git.switchToNew(name, base.value.ref);
  if (!switched.ok) return failureOf(switched);
  return done({ branch: name, base: base.value.name });
}

/** Looks at the whole repository and not only at the Work Folder, because the switch changes all of it. */
async function changesAnything(git: BranchGit): Promise<GitAnswer<boolean>> {
  const listed = await git.read(PLAIN_STATUS, { mostBytes: MOST_WORKTREES_BYTES });
  if (!listed.ok) return listed;
  if (listed.value.code !== 0) return gitFailed(listed.value);
  const entries = listed.value.stdout.toString().split('\0').filter(Boolean);
  const worktrees = await otherWorktreesAmong(
    git.read,
    entries.map((entry) => entry.slice(3)),
  );
  return worktrees.ok ? { ok: true, value: entries.length > worktrees.value.length } : worktrees;
}

function failureOf(failure: GitFailure): RequestAnswer {
  const message = messageForAgent(failure);
  return failed(failure.reason, message ? { message } : undefined);
}
