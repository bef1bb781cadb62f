/*
 * Drives the coding feature through its endpoints and through chat tasks, then checks the answers,
 * the rows in site.tables and the git repository behind the practice GitHub. Each test opens a
 * site of its own, so rows patched in one do not reach another. Wakes, pushes and clones finish
 * after the request that began them, so the tests poll before going on. Within a test the steps
 * build on each other, so their order matters.
 */
import { createEnvironmentCreation } from '@velmora/core/ai-agent/environments/create/create-environment';
import { createEnvironmentEndpoint } from '@velmora/core/ai-agent/environments/create-environment-endpoint';
import { saveTaskMessage } from '@velmora/core/ai-agent/requests/task-requests';
import { readConversationSandbox } from '@velmora/core/ai-agent/environments/conversation-sandbox';
import { cloudEnvironmentActions } from '@velmora/core/coding/cloud-environment-actions';
import { readCommandRecords } from '@velmora/core/coding/command-records';
import {
  environmentGitHubAccountEndpoint,
  sandboxEndpoints as sandbox,
  environmentWorkingEndpoint,
} from '@velmora/core/coding/sandbox-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { saveBranchChoice } from '@velmora/core/settings/coding-settings';
import { openSite } from '@velmora/test-kit/site/open-site';
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { GIT_VARIABLES } from '../../github/git-server';
import { openAgent } from '../ai-agent/testing/open-agent';
import { reportHandComputer } from '../computer/testing/hand-computer';
import { SEEDED_GITHUB } from '../github/seed';
import { SEEDED_CODING } from './seed';

const params = { conversationId: SEEDED_CODING.shipping };
const { repository, accountId } = SEEDED_GITHUB;
const refused = (status: number, reason: string) => ({ status, data: { reason } });
const git = async (...args: string[]) =>
  (await promisify(execFile)('git', args, { env: GIT_VARIABLES })).stdout;

/**
 * The first request only sets off the wake and is answered with environment_starting. Polling the
 * same endpoint waits until the sandbox runs, so a caller's own first request gets a real answer.
 */
async function openAwake() {
  const opened = await openAgent({ seeds: ['coding'] });
  expect(await call(opened.http, sandbox.changes, { params })).toEqual({
    ok: false,
    reason: 'environment_starting',
  });
  await expect.poll(() => call(opened.http, sandbox.changes, { params })).toMatchObject({ ok: true });
  return opened;
}

test('a sandbox wakes, and shows its changes and files to its owner alone', async () => {
  const { site, http } = await openAwake();
  const at = (path: string) => ({ params, query: { path } });

  expect(await call(http, sandbox.diff, at('src/shipping.js'))).toMatchObject({
    value: {
      text: expect.stringContaining(
        '@@ -1,5 +1,5 @@\n /** 滿這個金額就免運費。 */\n-const FREE_FROM = 1000;\n+const FREE_FROM = 800;\n',
      ),
    },
  });
  expect(await call(http, sandbox.diff, at('icon.png'))).toMatchObject({ value: { binary: true } });
  expect(await call(http, sandbox.files, at('文件'))).toMatchObject({
    value: { entries: [{ path: '文件/常見問題.md' }] },
  });
  // Each path fails in its own way: one climbs out of the folder, one is a folder, one does not
  // exist. Plain objects inherit a property called constructor, so a lookup in the files that
  // ignored ownership would wrongly find it.
  for (const [path, reason] of [
    ['../x', 'outside_folder'],
    ['src', 'not_a_file'],
    ['constructor', 'not_found'],
  ] as const)
    await expect(call(http, sandbox.file, at(path))).rejects.toMatchObject(refused(422, reason));
  await expect(
    call(http, sandbox.changes, { params: { conversationId: SEEDED_CODING.question } }),
  ).rejects.toMatchObject(refused(409, 'no_sandbox'));

  // Once the conversation belongs to someone else, the sandbox routes act as if it did not exist
  // (404), while the command records answer 403 from their own check of the creator.
  site.tables.ai_conversations.patch(params.conversationId, { creator_id: 'chen' });
  await expect(call(http, sandbox.changes, { params })).rejects.toMatchObject({ status: 404 });
  await expect(readCommandRecords(http, params.conversationId, null)).rejects.toMatchObject({ status: 403 });
});

test('a branch is made, committed and pushed, and GitHub then holds it on top of main', async () => {
  const { site, http } = await openAwake();
  // A running subtask marks the folder as working, which blocks the git steps that change it. The
  // row must be removed again before the branch, commit and push below can succeed.
  const subtask = site.tables.ai_task_subtasks.add({
    conversation_id: params.conversationId,
    state: 'running',
  });
  const look = async () => null;
  const commit = () => call(http, sandbox.commit, { params, body: { message: '調整免運' }, look });
  await expect(commit()).rejects.toMatchObject(refused(422, 'folder_working'));
  expect(await call(http, environmentWorkingEndpoint, { params: { id: SEEDED_CODING.environment } })).toEqual(
    {
      working: true,
    },
  );
  site.tables.ai_task_subtasks.remove(subtask.id);

  await expect(call(http, sandbox.makeBranch, { params, body: { name: 'a b' }, look })).rejects.toMatchObject(
    refused(422, 'bad_branch_name'),
  );
  await call(http, sandbox.makeBranch, { params, body: { name: '免運/800' }, look });
  // Making the branch left the uncommitted change in place, so this commit picks it up. A second
  // commit finds the files equal to the last commit and is refused.
  await commit();
  await expect(commit()).rejects.toMatchObject(refused(422, 'nothing_to_commit'));
  await expect(call(http, sandbox.pullRequestAddress, { params })).rejects.toMatchObject(
    refused(422, 'no_upstream'),
  );

  // Without a credential the push is refused before a run is added. The endpoint below then sets
  // the account again, so that the real push can start.
  site.tables.work_folders.patch(SEEDED_CODING.environment, { github_credential_id: null });
  await expect(call(http, sandbox.push, { params })).rejects.toMatchObject(refused(422, 'no_github_account'));
  await call(http, environmentGitHubAccountEndpoint, {
    params: { id: SEEDED_CODING.environment },
    body: { github_credential_id: accountId },
  });
  // The push answers at once with a run id and does its work afterwards, so the outcome has to be
  // polled from pushRun.
  const started = await call(http, sandbox.push, { params });
  const runId = started.ok ? started.value.run_id : '';
  await expect
    .poll(() => call(http, sandbox.pushRun, { params: { ...params, runId } }))
    .toEqual({ state: 'pushed', data: 'origin/免運/800' });

  // The range main..免運/800 lists commits that main lacks. Exactly one subject line shows that the
  // pushed history continues main instead of replacing it.
  const remote = await site.services.gitHub.folderOf(repository);
  expect(await git('-C', remote, 'log', '--format=%s', 'main..免運/800')).toBe('調整免運\n');
  expect(await git('-C', remote, 'show', '免運/800:文件/常見問題.md')).toContain('恕不退換');
  const address = await call(http, sandbox.pullRequestAddress, { params });
  expect((await fetch(address.ok ? address.value : '')).status).toBe(200);

  // The change is committed by now, so the switch has nothing to carry over and the file shows
  // main's 1000 again.
  await call(http, sandbox.switchBranch, { params, body: { name: 'main' } });
  expect(await call(http, sandbox.file, { params, query: { path: 'src/shipping.js' } })).toMatchObject({
    value: { text: expect.stringContaining('1000') },
  });
});

test("the agent's first work makes a sandbox of the conversation's own, and its commands are recorded", async () => {
  const { site, http, startTask, jobsEnded } = await openAgent({ seeds: ['coding'] });
  site.tables.work_folders.patch(SEEDED_CODING.environment, { allow_commands: 1 });
  // The script ends with code 2 on purpose: the failed setup must be recorded, yet the tasks below
  // still do their work.
  site.tables.environmentSettings.patch(SEEDED_CODING.environment, { setupScript: 'npm ci\nexit 2' });
  const inCloud = { is_coding: '1', work_folder_id: SEEDED_CODING.environment } as const;

  const edited = await startTask('把 README.md 裡的「TODO」改成「完成」', inCloud);
  const conversationId = await startTask('背景執行 npm run dev', inCloud);
  await jobsEnded();
  // Both conversations use the same environment, but the README edit shows in only one of them, so
  // their sandboxes are separate.
  expect(await call(http, sandbox.changes, { params: { conversationId: edited } })).toEqual({
    ok: true,
    value: [{ path: 'README.md', state: 'changed' }],
  });
  expect(await call(http, sandbox.changes, { params: { conversationId } })).toEqual({ ok: true, value: [] });
  const branch = `velmora/${edited.slice(0, 8)}`;
  expect(await call(http, sandbox.branches, { params: { conversationId: edited } })).toMatchObject({
    value: { current: branch, branches: ['main', branch] },
  });
  expect((await readConversationSandbox(http, edited)).setupRun).toMatchObject({
    state: 'failed',
    exitCode: 2,
  });

  // Reads the list afresh on each call, because the state changes between the expectations.
  // Records come newest first, so the first is the latest command.
  const newest = async () => (await readCommandRecords(http, conversationId, null)).records[0]!;
  expect(await newest()).toMatchObject({ kind: 'background', command: 'npm run dev', state: 'running' });
  await call(http, sandbox.stopBackgroundCommand, {
    params: { conversationId, commandId: (await newest()).command_id! },
  });
  expect(await newest()).toMatchObject({ state: 'stopped' });
});

test('新對話的分支: only the first work of a conversation makes a branch, and goes on if it cannot', async () => {
  const { http, startTask, contents, jobsEnded } = await openAgent();
  const computer = await reportHandComputer(http);
  const body = { computer_key: computer.key, path: '/home/lin/書店', name: '書店' };
  const { data: folder } = await call(http, createEnvironmentEndpoint, { body, look: async () => null });
  await saveBranchChoice(http, 'new_branch');
  // Takes the next request sent to the computer, checks its kind and refuses it. The calls below
  // therefore also fix the order in which requests must arrive.
  const refuseNext = async (kind: string, reason: string) => {
    const { request, answer } = await computer.take('folder');
    expect(request).toMatchObject({ kind });
    await answer({ outcome: 'refused', reason });
  };

  const id = await startTask('讀取 a.txt', { is_coding: '1', work_folder_id: folder.id });
  // The branch is asked for before the task's own step. Its refusal is told to the person, and the
  // file is still read on the current branch.
  await refuseNext('make_branch', 'uncommitted_changes');
  await refuseNext('read_file', 'not_found');
  await jobsEnded();
  expect(contents(id).join()).toContain('會留在目前的分支。資料夾裡有還沒 Commit 的變更。');
  // The second message goes straight to read_file. Another make_branch request here would fail the
  // check of the kind.
  await saveTaskMessage(http, id, { content: '讀取 b.txt', clientId: 'second' });
  await refuseNext('read_file', 'not_found');
});

test('a Clone Token reads its one repository, never writes, and ends with its clone', async () => {
  const { site, http } = await openSite({ seeds: ['gitHub'] });
  const computer = await reportHandComputer(http);
  const make = async () => ({ computerKey: computer.key, path: '/home/lin/Velmora/書店', name: '書店' });
  await createEnvironmentCreation({ http, folderPicking: { make } })('書店', {
    place: 'this-computer',
    folder: null,
    pickPlace: {},
    gitHub: { credentialId: accountId, repository },
  });

  const { request, answer } = await computer.take('folder');
  const { token } = request.arguments as { token: string };
  // Asks for the ref listing that git fetches first: upload-pack serves clones and fetches,
  // receive-pack serves pushes. The status alone tells whether the password grants that service.
  const statusOf = async (service: string, password: string) => {
    const address = `${await site.services.gitHub.address()}/${repository}.git/info/refs?service=git-${service}-pack`;
    return (await fetch(address, { headers: { authorization: `Basic ${btoa(`x:${password}`)}` } })).status;
  };
  expect([await statusOf('upload', token), await statusOf('receive', token)]).toEqual([200, 401]);
  // The seeded login may push to the same repository, so the 401 above comes from the token's
  // limits and not from the address.
  expect(await statusOf('receive', SEEDED_GITHUB.login)).toBe(200);

  // The token worked until now. After the clone is reported as failed, the same request must get a
  // 401, so the test first waits for the row to show the failure.
  await answer({ outcome: 'failed', reason: 'git_failed' });
  await expect.poll(() => site.tables.work_folders.find({ name: '書店' })?.clone_state).toBe('failed');
  expect(await statusOf('upload', token)).toBe(401);
});

test('a branch and a commit whose responses were lost are made once', async () => {
  const { site, http } = await openAwake();
  const { makeBranch, commitAll } = cloudEnvironmentActions(http, params.conversationId);
  const folder = { path: '/workspace' };
  // The key of each disturbance doubles as the branch name. Only one POST is disturbed, so a
  // repeated request can get through, and it must not come back as branch_exists.
  for (const trouble of [{ loseResponse: true }, { cut: true }]) {
    const name = Object.keys(trouble)[0]!;
    site.disturb({ method: 'POST', ...trouble, times: 1 });
    expect(await makeBranch(folder, name)).toEqual({ ok: true, value: null });
  }
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  expect(await commitAll(folder, '調整免運')).toMatchObject({ ok: true });
  const { branches } = site.tables.sandboxFolders.get(params.conversationId)!;
  expect(branches.map(({ name }) => name).slice(-2)).toEqual(['loseResponse', 'cut']);
  // Both branches were appended in order, so the last one is current and received the commit.
  // Filtering by message shows that the repeated request did not add a second one.
  expect(branches.at(-1)!.commits.filter(({ message }) => message === '調整免運')).toHaveLength(1);
});
