/*
 * Implements git on plain rows: a branch is a list of commits, each with a full set of files, and
 * the folder's own files are the working copy. Uncommitted changes are whatever differs between
 * the two. Steps that change the folder first require that no subtask is running, then patch the
 * sandbox row. A push alone outlives its request, and its outcome is read through a run row.
 */
import { sandboxEndpoints as endpoints } from '@velmora/core/coding/sandbox-endpoints';
import { createHash } from 'node:crypto';
import { found } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import type { Site } from '../../../kit/site';
import type { Branch, SandboxFolderRow } from '../rows';
import { runningSubtasksOf } from '../working';
import { committedFiles, currentBranch, notDone, ownSandbox, serveInSandbox } from './in-sandbox';
import { changesBetween, textAt } from './sandbox-files';

/** What git does not allow in a branch's name. */
const BAD_BRANCH_NAME = /^$|^HEAD$|^[-/]|[\p{Cc} ~^:?*[\\]|\.\.|@\{|\/\/|(^|\/)\.|\.lock(\/|$)|[/.]$/u;

/** The person's git steps in a sandbox. */
export const sandboxGitRoutes = [
  serveInSandbox(endpoints.branches, ({ current, branches }) => ({
    current,
    detachedAt: null,
    branches: branches.map(({ name }) => name).sort(),
  })),

  serveInSandbox(endpoints.switchBranch, (folder, { body }, site) => {
    requireIdle(site, folder);
    const target = folder.branches.find(({ name }) => name === body.name);
    if (!target) throw notDone('no_such_branch');
    site.tables.sandboxFolders.patch(folder.id, {
      current: target.name,
      files: filesAfterSwitch(folder, target),
    });
    return null;
  }),

  serveInSandbox(endpoints.makeBranch, (folder, { body: { name } }, site) => {
    requireIdle(site, folder);
    if (BAD_BRANCH_NAME.test(name)) throw notDone('bad_branch_name');
    if (folder.branches.some((branch) => branch.name === name)) throw notDone('branch_exists');
    // The new branch starts with the current one's commits but has no upstream yet. The files are
    // not patched, so uncommitted changes come along.
    const branches = [...folder.branches, { ...currentBranch(folder), name, pushed: null }];
    site.tables.sandboxFolders.patch(folder.id, { current: name, branches });
    return null;
  }),

  serveInSandbox(endpoints.commit, (folder, { person, body }, site) => {
    requireIdle(site, folder);
    const branch = currentBranch(folder);
    const commit = {
      message: body.message.trim(),
      author: person.name,
      at: site.time(),
      files: folder.files,
    };
    if (commit.message === '') throw notDone('empty_message');
    if (changesBetween(committedFiles(branch), folder.files).length === 0) throw notDone('nothing_to_commit');
    changeBranch(site, folder.id, branch.name, { commits: [...branch.commits, commit] });
    // This short id is hashed from the commit's content for the answer only; it is not stored with
    // the commit.
    return createHash('sha1').update(JSON.stringify(commit)).digest('hex').slice(0, 7);
  }),

  serveInSandbox(endpoints.push, (folder, { person }, site) => {
    const { tables, services } = site;
    const { origin } = folder;
    requireIdle(site, folder);
    if (origin === null) throw notDone('no_remote');
    // The checks run from the remote to the account to its access, and all come before the run is
    // added, so a refused push leaves no run behind.
    const id = tables.work_folders.get(folder.workFolderId)?.github_credential_id;
    if (!id) throw notDone('no_github_account');
    if (!services.gitHub.reaches(services.gitHub.accountOf(person.id, id), origin))
      throw notDone('github_account_unavailable');

    const run = tables.pushRuns.add({ conversationId: folder.id, state: 'pushing' });
    site.run(() => push(site, run.id, folder, origin));
    return { run_id: run.id };
  }),

  serve(endpoints.pushRun, (request, site) => {
    // The conversation is part of the lookup, so a run id from another conversation is not found.
    const own = { id: request.params.runId, conversationId: ownSandbox(site, request).id };
    const { state, words } = found(site.tables.pushRuns.find(own));
    return state === 'failed' ? notDone('git_failed', { message: words }) : { state, data: words };
  }),

  serveInSandbox(endpoints.pullRequestAddress, async (folder, _, { services }) => {
    const { name, commits, pushed } = currentBranch(folder);
    if (folder.origin === null) throw notDone('no_remote');
    if (pushed === null) throw notDone('no_upstream');
    // With 4 commits of which 3 are pushed, the origin lacks the newest one, so the address is
    // withheld until the next push.
    if (pushed < commits.length) throw notDone('unpushed_commits');
    // Encoding turns the slash in a name such as 免運/800 into %2F, which keeps the name in one path
    // segment.
    return `${await services.gitHub.address()}/${folder.origin}/compare/${encodeURIComponent(name)}?expand=1`;
  }),
];

function requireIdle({ tables }: Site, { id }: SandboxFolderRow): void {
  if (runningSubtasksOf(tables, id).length > 0) throw notDone('folder_working');
}

/**
 * Returns the files after a switch to the branch, with the uncommitted changes. Like git, refuses the switch if the
 * branches differ in a file with such changes.
 */
function filesAfterSwitch(folder: SandboxFolderRow, target: Branch): SandboxFolderRow['files'] {
  const [from, to] = [committedFiles(currentBranch(folder)), committedFiles(target)];
  const files = new Map(Object.entries(to));
  // Starts from the target's files and lays each local change over them. If a.txt was edited here
  // and both branches hold the same a.txt, the edit is kept; if they differ, the switch is refused
  // before anything is saved. A file deleted here is deleted there too.
  for (const { path } of changesBetween(from, folder.files)) {
    if (textAt(from, path) !== textAt(to, path))
      throw notDone('git_failed', {
        message: `Your local changes to ${path} would be overwritten by checkout.`,
      });
    const text = textAt(folder.files, path);
    if (text === undefined) files.delete(path);
    else files.set(path, text);
  }
  return Object.fromEntries(files);
}

async function push(site: Site, runId: string, folder: SandboxFolderRow, origin: string): Promise<void> {
  // Name and commits are fixed before the pause. If a fourth commit is made meanwhile, pushed
  // still becomes 3, the number actually sent.
  const { name, commits } = currentBranch(folder);
  await site.pause(1500);
  try {
    await site.services.gitHub.push(origin, name, commits);
    changeBranch(site, folder.id, name, { pushed: commits.length });
    site.tables.pushRuns.patch(runId, { state: 'pushed', words: `origin/${name}` });
  } catch (error) {
    site.tables.pushRuns.patch(runId, { state: 'failed', words: (error as Error).message });
  }
}

/**
 * Reads the branches again instead of using the caller's folder, so a commit made during a push is
 * not overwritten by an older list.
 */
function changeBranch({ tables }: Site, folderId: string, name: string, change: Partial<Branch>): void {
  const branches = tables.sandboxFolders.get(folderId)?.branches ?? [];
  tables.sandboxFolders.patch(folderId, {
    branches: branches.map((branch) => (branch.name === name ? { ...branch, ...change } : branch)),
  });
}
