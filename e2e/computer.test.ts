import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { taskEndpoints } from '@velmora/core/ai-agent/requests/task-endpoints';
import { tokenEndpoints } from '@velmora/core/sign-in/token-endpoints';
import { folderRequestEndpoints, reportComputerEndpoint } from '@velmora/core/work-folder/computer-endpoints';
import { FOLDER_REQUEST_KINDS } from '@velmora/core/work-folder/folder-request-kinds';
import { aiConversationRow } from '@velmora/test-kit/ai-agent/ai-rows';
import type {
  AskOptions,
  BrowserStep,
  FolderStep,
} from '../practice-site/src/features/computer/computer-ask';
import { type GitServer, startGitServer } from '../practice-site/src/github/git-server';
import { type PracticeSite, startPracticeSite } from '../practice-site/src/practice-site';
import { HTML_TYPE, startTestWebsites } from '../src/main/built-in-browser/testing/test-websites';
import { temporaryFolder } from '../src/main/work-folder/testing/temporary-folder';
import {
  commitFolder,
  git,
  pidsIn,
  stillRunning,
  THREE_PROCESSES,
} from '../src/main/work-folder/testing/test-host';
import { resultOf } from '../src/main/work-folder/testing/test-place';
import { REFUSED_AT_SIGN_OUT, runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

const TOKEN = 'ghs_practice';
const repository = 'acme/shop';
const conversation_id = 'task';

let site: PracticeSite;
let gitHub: GitServer;
let program: RunningProgram;
let computerId: string;
let folder: string;

sharedByTests(
  async () => {
    site = await startPracticeSite();
    gitHub = await startGitServer({ folder: temporaryFolder(), allows: ({ token }) => token === TOKEN });
    program = await runProgram({
      siteAddress: site.address,
      system: 'linux',
      gitHubBase: gitHub.address,
      // These errors are expected: the program asks about a conversation that a test has deleted, and a test breaks the
      // connection while an answer is being sent. Another one holds a request back, which on a slow computer takes too long.
      expects: new RegExp(
        `${REFUSED_AT_SIGN_OUT.source}|status of 404 .*/conversations/${conversation_id}$|folder-requests/[^/]+/answer|NoResponseError`,
      ),
    });
    await program.signIn('lin');
    computerId = await site.services.computers.whenReported('lin');
  },
  async () => {
    await program.remove();
    await Promise.all([site.close(), gitHub.close()]);
  },
);
// Each test begins with one window, in which a person has signed in and picked an empty folder.
beforeEach(async () => {
  folder = await pickAFolder();
  site.asked.length = 0;
});

async function pickAFolder(): Promise<string> {
  const picked = temporaryFolder();
  program.controls.boxes.answerNext(picked);
  await program.firstPage.evaluate(() => velmoraDesktop.folderPicking.pick());
  return picked;
}

const inFolder = (step: FolderStep, options: AskOptions & { folderPath?: string } = {}) =>
  site.services.computers.ask({ computerId, folderPath: folder, ...step, ...options });

test('the site has a request of every kind carried out in the picked folder', async () => {
  const remote = await gitHub.makeRepository(repository);
  git(
    commitFolder(temporaryFolder({ 'AGENTS.md': '請用中文回答', 'price.txt': '售價 100 元' })),
    'push',
    remote,
    'main',
  );
  const storage = await startTestWebsites();
  onTestFinished(() => storage.close());
  let uploaded = '';
  const url = storage.serve((request, response) => {
    request
      .setEncoding('utf8')
      .on('data', (text: string) => (uploaded += text))
      .on('end', () => response.end());
  }, '127.0.0.1');

  const asked = new Set<string>();
  const run = (step: FolderStep) => (asked.add(step.kind), resultOf(inFolder(step)));
  const gitHubRepository = { repository, token: TOKEN };

  await run({ kind: 'git_clone', arguments: { ...gitHubRepository, directory: '.' } });
  expect(await run({ kind: 'make_branch', arguments: { name: 'work' } })).toEqual({
    branch: 'work',
    base: 'main',
  });
  expect(await run({ kind: 'read_instructions', arguments: { files: ['AGENTS.md'] } })).toMatchObject({
    files: [{ text: '請用中文回答' }],
  });
  expect(await run({ kind: 'list_files', arguments: { pattern: '*.txt' } })).toMatchObject({
    entries: [{ path: 'price.txt' }],
  });
  expect(await run({ kind: 'search_files', arguments: { query: '售價' } })).toMatchObject({
    matches: [{ path: 'price.txt' }],
  });
  await run({ kind: 'edit_file', arguments: { path: 'price.txt', old_text: '100', new_text: '120' } });
  expect(await run({ kind: 'read_file', arguments: { path: 'price.txt' } })).toMatchObject({
    lines: ['售價 120 元'],
  });
  const command = 'git -c user.name=Agent -c user.email=agent@example.com commit -am 調價';
  expect(await run({ kind: 'run_command', arguments: { command } })).toMatchObject({ exit_code: 0 });
  await run({ kind: 'git_push', arguments: { ...gitHubRepository, branch: 'work' } });
  expect(git(remote, 'show', 'work:price.txt')).toBe('售價 120 元');
  await run({ kind: 'upload_asset', arguments: { path: 'price.txt', upload: { id: 'u', url } } });
  expect(uploaded).toBe('售價 120 元');

  const started = await run({
    kind: 'start_background',
    arguments: { conversation_id, command: THREE_PROCESSES },
  });
  const pids = await pidsIn(folder);
  const server = { conversation_id, command_id: started.command_id as string };
  expect(await run({ kind: 'read_background', arguments: server })).toMatchObject({ running: true });
  await run({ kind: 'stop_background', arguments: server });
  await expect.poll(() => stillRunning(pids)).toEqual([]);

  expect(await run({ kind: 'list_windows', arguments: {} })).toMatchObject({ screens: [{ number: 1 }] });
  const recording = { conversation_id, subtask_id: 'demo' };
  await run({
    kind: 'start_recording',
    arguments: { ...recording, screen: 1, path: 'demo.mp4', most_width: 640 },
  });
  const bar = await recordingBar();
  await bar.getByText('螢幕 1').waitFor();
  await bar.getByText(/^00:(?!00)\d\d \/ 10:00$/).waitFor();
  await untilItHoldsPictures('demo.mp4');
  expect(
    await program.firstPage.evaluate(() => velmoraDesktop.localFolder.runningRecording('task')),
  ).toMatchObject({ label: '螢幕 1' });
  await bar.getByRole('button', { name: '停止' }).click();
  await expect.poll(() => existsSync(join(folder, 'demo.mp4'))).toBe(true);
  const video = readFileSync(join(folder, 'demo.mp4'));
  expect(await run({ kind: 'stop_recording', arguments: recording })).toMatchObject({
    path: 'demo.mp4',
    bytes: video.length,
    ended_by: 'person',
  });
  const played = await playToTheEnd(program.firstPage, video);
  expect([played.width > 0, played.seconds > 0]).toEqual([true, true]);

  expect([...asked].sort()).toEqual(Object.keys(FOLDER_REQUEST_KINDS).sort());
  expect(site.tables.computerReports.get(computerId)?.kinds).toHaveLength(16);
});

test('the site has a form opened, filled in Chinese, sent and read in the Built-in Browser', async () => {
  const websites = await startTestWebsites();
  onTestFinished(() => websites.close());
  const thanks = websites.serve((request, response) => {
    const sent = new URL(request.url!, 'http://shop.test').searchParams;
    response.writeHead(200, HTML_TYPE).end(`<p>已收到 ${sent.get('name')} 的訂單，送往${sent.get('city')}`);
  });
  const url = websites.serve(`<title>訂購</title><form action="${thanks}">
    <label>姓名 <input name="name"></label>
    <label>城市 <select name="city"><option>臺北<option>高雄</select></label>
    <button>送出</button></form>`);
  site.tables.ai_conversations.put(aiConversationRow(conversation_id, { browser_computer_id: computerId }));
  const run = (step: BrowserStep) =>
    resultOf(site.services.computers.ask({ computerId, conversationId: conversation_id, ...step }));

  const tab = (await run({ kind: 'open', arguments: { url } })).tab as string;
  const lines = ((await run({ kind: 'snapshot', arguments: { tab } })).text as string).split('\n');
  const refOf = (name: string) => /\be\d+\b/.exec(lines.find((line) => line.includes(name))!)![0];
  const onTab = { tab, site: new URL(url).host };
  await run({ kind: 'type', arguments: { ...onTab, ref: refOf('姓名'), text: '林小美' } });
  await run({ kind: 'choose', arguments: { ...onTab, ref: refOf('城市'), value: '高雄' } });
  await run({ kind: 'click', arguments: { ...onTab, ref: refOf('送出') } });
  // On a busy machine, the click may be answered before the next page begins to load.
  await expect
    .poll(async () => (await run({ kind: 'read_text', arguments: { tab } })).text)
    .toContain('已收到 林小美 的訂單，送往高雄');

  site.tables.ai_conversations.remove(conversation_id);
  await expect
    .poll(() => program.firstPage.evaluate(() => velmoraDesktop.builtInBrowser.conversations()))
    .toEqual([]);
});

test('with two windows a request is answered once, and a cancel reaches the window that the person has left', async () => {
  const { computers } = site.services;
  const opening = program.nextPage();
  await program.firstPage.evaluate(() => velmoraDesktop.programWindows.openAnother());
  const second = await opening;
  await second.getByTestId('workspace-route-content').waitFor();
  const goTo = async (page: Page) => {
    await page.getByTestId('workspace-route-content').click({ position: { x: 5, y: 5 } });
    await expect.poll(() => page.evaluate(() => velmoraDesktop.programWindows.isLastUsed())).toBe(true);
  };

  // Both windows learn of the request, and both ask for it, before either has it.
  const takes = site.hold(folderRequestEndpoints.take, { times: 2 });
  const answer = inFolder({ kind: 'run_command', arguments: { command: 'echo 1 >> runs' } }, { id: 'once' });
  await takes.arrived();
  const report = site.hold(reportComputerEndpoint, { at: 'response', times: 3 });
  const secondTake = program.firstPage.waitForRequest('**/once/take');
  await goTo(program.firstPage);
  await report.arrived();
  computers.announce('once');
  report.release();
  computers.announce('once');
  await secondTake;
  takes.release();
  await resultOf(answer);
  await expect.poll(() => site.askedFor(folderRequestEndpoints.take)).toHaveLength(2);

  const long = inFolder({ kind: 'run_command', arguments: { command: THREE_PROCESSES } }, { id: 'long' });
  const pids = await pidsIn(folder);
  await goTo(second);
  computers.cancel('long');
  expect(await long).toEqual({ outcome: 'failed', reason: 'cancelled' });
  await expect.poll(() => stillRunning(pids)).toEqual([]);

  await expect.poll(() => site.askedFor(folderRequestEndpoints.answer)).toHaveLength(2);
  expect(readFileSync(join(folder, 'runs'), 'utf8')).toBe('1\n');

  // A reload stops the command that the page was running. The site is told, and does not wait until the request
  // expires.
  const reloaded = inFolder({ kind: 'run_command', arguments: { command: 'echo > began; sleep 600' } });
  await expect.poll(() => existsSync(join(folder, 'began'))).toBe(true);
  await second.reload();
  expect(await reloaded).toEqual({ outcome: 'failed', reason: 'cancelled' });

  program.windows.at(-1)!.close();
  await expect.poll(() => second.isClosed()).toBe(true);
});

test('停止工作 ends a running command at once, even if nothing reaches the site or comes from it', async () => {
  const id = 'b0000000-0000-4000-8000-000000000079';
  const page = program.firstPage;
  site.tables.work_folders.put({
    id: 'here',
    user_id: 'lin',
    kind: 'local',
    name: '專案',
    computer_id: computerId,
    path: folder,
    allow_commands: 1,
  });
  site.tables.ai_conversations.put(
    aiConversationRow(id, { title: '跑很久', mode: 'task', work_folder_id: 'here' }),
  );
  await page.getByRole('button', { name: /^跑很久/ }).click();
  await page.getByRole('textbox', { name: '輸入訊息' }).fill(`執行 ${THREE_PROCESSES}`);
  await page.keyboard.press('Enter');
  const pids = await pidsIn(folder);
  // The row of the Subtask may sync after its command has begun.
  await page.getByTestId('work-status').getByText('子任務（').waitFor();

  const stop = site.hold(taskEndpoints.stopWork, { times: 9 });
  await page.getByRole('button', { name: '停止工作' }).click();
  await stop.arrived();
  await expect
    .poll(() => site.askedFor(folderRequestEndpoints.answer).at(-1)?.body)
    .toEqual({ outcome: 'failed', reason: 'cancelled' });
  expect(stillRunning(pids)).toEqual([]);
  stop.release();
});

test('a stop on another device ends a command here, although its cancel never came', async () => {
  const id = 'b0000000-0000-4000-8000-000000000080';
  const environment = { user_id: 'lin', kind: 'local', computer_id: computerId, path: folder };
  site.tables.work_folders.put({ id: 'stopped', ...environment });
  site.tables.ai_conversations.put(aiConversationRow(id, { mode: 'task', work_folder_id: 'stopped' }));
  const command = inFolder({ kind: 'run_command', arguments: { command: THREE_PROCESSES } });
  const pids = await pidsIn(folder);
  site.tables.ai_conversations.patch(id, { task_paused_reason: 'stopped' });
  expect(await command).toEqual({ outcome: 'failed', reason: 'cancelled' });
  expect(stillRunning(pids)).toEqual([]);
});

test('a command that ends while the site cannot be reached is reported as done later, and runs only once', async () => {
  const { method, path } = folderRequestEndpoints.answer;
  site.disturb({ method, path, cut: true, times: 4 });
  await resultOf(inFolder({ kind: 'run_command', arguments: { command: 'echo 1 >> runs' } }));
  expect(readFileSync(join(folder, 'runs'), 'utf8')).toBe('1\n');
});

test('a folder stays picked after a new sign-in, and is removed with its Environment', async () => {
  const other = await pickAFolder();
  for (const path of [folder, other]) {
    site.tables.work_folders.put({ id: path, user_id: 'lin', kind: 'local', computer_id: computerId, path });
  }
  const list = async (folderPath: string) =>
    (await inFolder({ kind: 'list_files', arguments: {} }, { folderPath })).outcome;
  const signOutAndIn = async (meanwhile = () => {}) => {
    await program.firstPage.getByTestId('title-bar-menu-file').click();
    await expect.poll(() => program.controls.menus.shown()).toContain('登出');
    program.controls.menus.choose('登出');
    await program.firstPage.getByTestId('login-button').waitFor();
    meanwhile();
    // The workspace is drawn before the emptied database is open again, which takes long on a busy machine.
    const syncBegins = site.hold(tokenEndpoints.issueForSync);
    await program.signIn('lin');
    await syncBegins.arrived();
    syncBegins.release();
  };

  await signOutAndIn();
  await expect
    .poll(() => readFileSync(join(program.userDataFolder, 'picked-folders.json'), 'utf8'))
    .toContain('"lin"');
  await signOutAndIn(() => site.tables.work_folders.remove(other));
  await expect.poll(() => list(other)).toBe('refused');
  expect(await list(folder)).toBe('done');

  site.tables.work_folders.remove(folder);
  await expect.poll(() => list(folder)).toBe('refused');
});

test('closing the last window saves the running recording, and then ends the program', async () => {
  const { windows } = await resultOf(inFolder({ kind: 'list_windows', arguments: {} }));
  const window = (windows as { id: string }[])[0]!.id;
  await resultOf(
    inFolder({
      kind: 'start_recording',
      arguments: { conversation_id, subtask_id: 's', window, path: 'a.mp4' },
    }),
  );
  await untilItHoldsPictures('a.mp4');

  program.windows[0]!.close();
  await program.ended;
  expect(readdirSync(folder)).toEqual(['a.mp4']);
});

/** Waits until the recording has pictures. Its header alone has about a kilobyte. */
const untilItHoldsPictures = (path: string) =>
  expect.poll(() => statSync(join(folder, `${path}.part`)).size).toBeGreaterThan(3_000);

async function recordingBar(): Promise<Page> {
  const find = () => program.pages().find((page) => page.url().endsWith('/recording-bar.html'));
  await expect.poll(find).toBeDefined();
  return find()!;
}

function playToTheEnd(page: Page, file: Buffer) {
  return page.evaluate(
    (base64) =>
      new Promise<{ width: number; seconds: number }>((resolve, reject) => {
        const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
        const video = Object.assign(document.createElement('video'), { muted: true });
        video.src = URL.createObjectURL(new Blob([bytes], { type: 'video/mp4' }));
        video.onended = () => resolve({ width: video.videoWidth, seconds: video.currentTime });
        video.onerror = () => reject(new Error(video.error?.message));
        video.play().catch(reject);
      }),
    file.toString('base64'),
  );
}
