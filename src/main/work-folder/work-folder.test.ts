/*
 * Tests the Work Folder from the side of a page: most cases start the whole main process on a
 * hand-driven shell with a signing site, make one folder and then ask over the bridge channels.
 * Besides the answers, many cases check real effects, such as a file that a command writes or
 * process ids that must disappear. Two cases call `startComputer` directly instead, because they
 * replace its fetch or its host. Requests are often left unawaited on purpose, so that a cancel, a
 * stop or a reload arrives while they are in progress.
 */
import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync, renameSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { ComputerDescription } from '@velmora/core/platform/computer-description';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { FOLDER_REQUEST_KINDS } from '@velmora/core/work-folder/folder-request-kinds';
import { BRIDGE_CHANNELS, type BridgeRequestKey } from '../../shared/bridge-channels';
import type { PickedLocalFolder } from '../../shared/velmora-desktop';
import { CANCELLED, failed, refused } from '../signed-requests/request-answers';
import { startProgram } from '../start-program';
import { createHandShell } from '../testing/hand-shell';
import { createSigningSite } from '../testing/signing-site';
import { startBackground } from './commands/background-kinds';
import { startComputer } from './start-computer';
import { quietWarnings } from './testing/quiet-warnings';
import { serveSigningSite } from './testing/serve-signing-site';
import { temporaryFolder, writeFiles } from './testing/temporary-folder';
import { createTestHost, git, pidsIn, stillRunning, THREE_PROCESSES } from './testing/test-host';
import { ask as askKind, resultOf, testPlace } from './testing/test-place';

/** The main process as a page uses it, with one folder. */
async function start(siteNow?: () => number) {
  // The site must be serving before the program starts, because the program is given its address.
  // `siteNow` lets a test move the site's clock away from the computer's.
  const site = await serveSigningSite(siteNow);
  const home = temporaryFolder();
  const shell = createHandShell({ userDataFolder: temporaryFolder() });
  await startProgram(shell, { siteAddress: site.address, pageFolder: home, home });
  // The quit also ends Background Commands that a failed test would leave running.
  onTestFinished(() => shell.program.quit());
  const { page } = shell.openWindows[0]!;
  const ask = <Answer>(channel: BridgeRequestKey, value?: unknown) =>
    shell.ask(page, BRIDGE_CHANNELS[channel], value) as Promise<Answer>;

  // The key and the path are fetched first, because `sign` puts both into every request.
  const { key } = await ask<ComputerDescription>('describeComputer');
  const { path } = await ask<PickedLocalFolder>('makeFolder', { name: '專案', place: {} });
  // Each call gets a new id, so equal arguments still make separate requests. `fields` is spread
  // last, so a test can replace any field, or remove the folder with `folder_path: undefined`.
  const sign = (kind: unknown, args: unknown, fields = {}) =>
    site.sign({
      id: randomUUID(),
      computer_key: key,
      expires_at: '2099-01-01T00:00:00Z',
      kind,
      arguments: args,
      folder_path: path,
      ...fields,
    });
  // Kept apart from `sign`, so that a test can send the same signed text twice or change it first.
  const carryOut = (signed: string) => ask<RequestAnswer | null>('carryOutFolderRequest', signed);
  const request = (...parts: Parameters<typeof sign>) => carryOut(sign(...parts));
  return { shell, page, home, path, ask, sign, carryOut, request };
}

it('carries out a signed request once, and nothing that the site did not sign for a folder', async () => {
  quietWarnings();
  const { sign, carryOut, request, path } = await start();
  // The command appends, so a second run would show in the file as a second line.
  const signed = sign('run_command', { command: 'echo 1 >> runs' });
  expect(await carryOut(signed.replace('echo 1', 'echo 2'))).toBeNull();
  expect(
    await request(
      'run_command',
      { command: 'echo 3 >> runs' },
      { folder_path: undefined, conversation_id: 'c' },
    ),
  ).toBeNull();
  // Both are sent before either is answered, so an id that was noted only after its run would let
  // both through. One answer must be null, and the file must hold exactly one line.
  const answers = await Promise.all([carryOut(signed), carryOut(signed)]);
  expect([answers.filter(Boolean).length, readFileSync(join(path, 'runs'), 'utf8')]).toEqual([1, '1\n']);
});

// The number is how far the site is ahead of the computer in milliseconds: at -60,000 the computer
// is a minute fast, at 86,400,000 it is 24 hours slow.
it.each([
  ['a minute fast', -60_000],
  ['a day slow', 86_400_000],
])("on a computer whose clock is %s, a request expires by the site's time", async (_, setSiteClockLead) => {
  quietWarnings();
  const siteNow = () => Date.now() + setSiteClockLead;
  const { request } = await start(siteNow);
  // Expiry is counted from the site's time. On the computer that is a minute fast, 30 seconds
  // ahead is already 30 seconds past by its own clock, yet the request must run. On the slow one,
  // 3 seconds past still looks almost a day ahead, yet it must be turned away.
  const run = (seconds: number, command: string) =>
    request('run_command', { command }, { expires_at: new Date(siteNow() + seconds * 1000).toISOString() });
  expect(await run(30, 'echo 1')).toMatchObject({ outcome: 'done' });
  // The request is valid when it arrives and expires during the sleep, so the expiry must also end
  // a command that is already running.
  expect(await run(3, 'sleep 60')).toEqual(CANCELLED);
  expect(await run(-3, 'echo 1')).toBeNull();
});

it('looks for the folder before the kind, and only accepts the kinds that it reports', async () => {
  const { request, ask, home } = await start();
  // `constructor` is a name that plain JavaScript objects inherit, so a careless lookup of the
  // kind would find something. Here the folder is wrong too, and the answer must name the folder.
  expect(await request('constructor', {}, { folder_path: home })).toEqual(refused('not_a_picked_folder'));
  // A null distribution counts as none, so the folder is found and the kind is what gets refused.
  expect(await request('constructor', {}, { wsl_distribution: null })).toEqual(refused('kind_not_carried'));
  expect(await ask('localFolderListLevel', { folder: { path: home }, relativePath: '' })).toEqual({
    ok: false,
    reason: 'not_a_picked_folder',
  });
  // The arguments are wrong on purpose. Any answer passes except the one that says the kind is
  // unknown.
  for (const kind of (await ask<ComputerDescription>('describeComputer')).kinds) {
    expect(await request(kind, 'text')).not.toEqual(refused('kind_not_carried'));
  }
});

it('answers bad_arguments for a value of a wrong type in any argument', async () => {
  const { request } = await start();
  // Valid values for the arguments of all kinds together, so that the single value replaced below
  // is what causes the failure.
  const good = {
    command: 'true',
    path: 'a.mp4',
    screen: 1,
    subtask_id: 's',
    old_text: 'a',
    new_text: 'b',
    query: 'a',
    name: 'a',
    branch: 'a',
    repository: 'a/b',
  };
  const more = { conversation_id: 'c', command_id: 'c', upload: { id: 'u', url: 'https://storage.test/' } };
  for (const [kind, schema] of Object.entries(FOLDER_REQUEST_KINDS)) {
    // A schema without `entries` has no list of names to go through, so only its `command_id` is
    // tried.
    for (const name of 'entries' in schema ? Object.keys(schema.entries) : ['command_id']) {
      // 1.5 is wrong for a text and also for a whole number such as `screen`; the object is wrong
      // for both, and lacks the fields of an `upload`.
      for (const wrong of [1.5, { a: 1 }]) {
        expect(await request(kind, { ...good, ...more, [name]: wrong }), `${kind} ${name}`).toEqual(
          failed('bad_arguments'),
        );
      }
    }
  }
  // The type is right here, but a path cannot contain a NUL character.
  expect(await request('read_file', { path: 'a\0b' })).toEqual(failed('bad_arguments'));
});

it("changes and uploads none of git's own files, whatever the name of their folder", async () => {
  const { request, path } = await start();
  // Git keeps its data in `kept`, and `code/.git` is only a file that points there. A check that
  // looks for the name `.git` would miss it.
  git(path, 'init', '--separate-git-dir=kept', 'code');
  const upload = { id: 'u', url: 'http://127.0.0.1:1/' };
  const recording = { conversation_id: 'c', subtask_id: 's', screen: 1 };
  // The kind is compared along with the answer, so a failure shows which kind was let through.
  for (const [kind, args] of Object.entries({
    edit_file: { path: 'kept/config', old_text: '[core]', new_text: '' },
    upload_asset: { path: 'kept/config', upload },
    git_clone: { repository: 'a/b', directory: 'kept/hooks/new' },
    start_recording: { ...recording, path: 'kept/a.mp4' },
  }))
    expect([kind, await request(kind, args)]).toEqual([kind, refused('git_folder')]);
});

it('commits nothing for a page that does not show all changes', async () => {
  const { ask, path } = await start();
  writeFiles(path, { a: '', '.env.local': 'secret' });
  git(path, 'init');
  // The page shows only `a`, while `.env.local` is also new, so the commit is refused. Without any
  // list, the call itself is rejected instead of being answered.
  const commit = (shownPaths?: string[]) =>
    ask('localFolderCommit', { folder: { path }, message: 'x', shownPaths });
  expect(await commit(['a'])).toEqual({ ok: false, reason: 'changes_differ' });
  await expect(commit()).rejects.toThrow(TypeError);
});

it('never starts a command that is cancelled before its check has ended', async () => {
  const { request, ask, path } = await start();
  // The id is fixed so that the cancel can name it while the request is still unanswered.
  const answer = request('run_command', { command: ': > ran' }, { id: 'early' });
  await ask('cancelFolderRequest', 'early');
  // The elements are evaluated in order, so the file is looked for only after the answer has come.
  expect([await answer, existsSync(join(path, 'ran'))]).toEqual([CANCELLED, false]);
});

it("the person's stop ends the commands of their conversation, and none of another", async () => {
  const { request, ask, path } = await start();
  const command = request('run_command', { command: THREE_PROCESSES });
  const pids = await pidsIn(path);
  // Runs in a subfolder, so that `pidsIn` can find its processes separately from those of the
  // first command.
  const inServer = `mkdir server; cd server; ${THREE_PROCESSES}`;
  await request('start_background', { command: inServer, conversation_id: 'c' });
  pids.push(...(await pidsIn(join(path, 'server'))));
  // None of these may end anything: the first names no folder, the second a path that only begins
  // with the same text, and the third the same path inside a distribution.
  for (const work of [
    { conversationId: 'c' },
    { conversationId: 'other', folder: { path: `${path} 2` } },
    { conversationId: 'other', folder: { path, wslDistribution: 'Ubuntu' } },
  ])
    await ask('stopFolderWork', work);
  expect(stillRunning(pids)).toEqual(pids);

  await ask('stopFolderWork', { conversationId: 'c', folder: { path } });
  expect(await command).toEqual(CANCELLED);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});

it('the end of the last Environment in a folder ends every command there', async () => {
  const { request, ask, path } = await start();
  // This makes `lin` a holder of the folder, the only one in this test, so the forgetting below
  // leaves none.
  await ask('keepHeldFolders', { folders: [{ path }], person: 'lin' });
  const command = request('run_command', { command: THREE_PROCESSES });
  const pids = await pidsIn(path);
  await ask('forgetFolder', { folder: { path }, person: 'lin' });
  expect(await command).toEqual(CANCELLED);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});

it('starts no Background Command and no act in the browser after a sign-out that comes during the check of its request', async () => {
  const { request, sign, ask, path } = await start();
  // Neither request is awaited before the sign-out, so it arrives while both are still being
  // checked.
  const answer = request('start_background', { command: ': > ran', conversation_id: 'c' });
  const act = ask('carryOutBrowserRequest', sign('open', { url: 'http://a.test' }, { conversation_id: 'c' }));
  await ask('stopAllBackgroundCommands');
  expect([await answer, existsSync(join(path, 'ran'))]).toEqual([CANCELLED, false]);
  expect(await act).toMatchObject(CANCELLED);
});

type Started = Awaited<ReturnType<typeof start>>;

it.each<[string, (started: Started, id: unknown) => unknown]>([
  ["the person's stop", ({ ask }, id) => ask('localFolderStopBackground', { conversationId: 'c', id })],
  ['the sign-out', ({ ask }) => ask('stopAllBackgroundCommands')],
  [
    'the forgetting of its folder',
    ({ ask, path }) => ask('forgetFolder', { folder: { path }, person: 'lin' }),
  ],
  ['the end of its Environment', ({ ask }) => ask('keepHeldFolders', { folders: [], person: 'lin' })],
  ['the quit', ({ shell }) => shell.program.quit()],
  [
    'the stop of the work after its folder was renamed',
    ({ request, path }) => {
      // The signed request still names the old path, which no longer exists, so the stop must find
      // the command by its conversation.
      renameSync(path, `${path} 2`);
      return request('stop_background', { conversation_id: 'c', all: true });
    },
  ],
])('a Background Command continues after a reload, and is ended by %s', async (_, end) => {
  const started = await start();
  const { request, ask, page, path } = started;
  // Without this hold, the rows that forget the folder or send an empty list would have nothing to
  // give up.
  await ask('keepHeldFolders', { folders: [{ path }], person: 'lin' });
  const answer = request('start_background', { command: THREE_PROCESSES, conversation_id: 'c' });
  const pids = await pidsIn(path);
  // The page reloads while the start is still unawaited; its answer is read only at the end of the
  // test.
  page.navigationStarted({ sameDocument: false });
  const listed = () => ask<{ value: { id: string }[] }>('localFolderListBackground', { conversationId: 'c' });
  const { id } = (await listed()).value[0]!;
  // The id exists, but belongs to conversation `c`. The answer is the same as for a command that
  // has ended, as checked further down.
  expect(await ask('localFolderStopBackground', { conversationId: 'other', id })).toEqual({
    ok: false,
    reason: 'no_such_command',
  });
  expect(stillRunning(pids)).toEqual(pids);

  await end(started, id);
  // Polled, because the processes may disappear a moment after the stop was answered.
  await expect.poll(() => stillRunning(pids)).toEqual([]);
  await expect.poll(listed).toEqual({ ok: true, value: [] });
  expect(await ask('localFolderStopBackground', { conversationId: 'c', id })).toEqual({
    ok: false,
    reason: 'no_such_command',
  });
  expect(await resultOf(answer)).toMatchObject({ command_id: id });
});

it("reads the site's key through the network of the pages, which knows the company's proxy", async () => {
  // No ordinary lookup finds this address, so the key can only come through the `fetch` of the
  // given program.
  const { siteKey } = startComputer({
    program: { ...createHandShell().program, fetch: createSigningSite().fetch },
    siteAddress: 'https://only-the-proxy-knows.test',
    findChrome: () => null,
    browserKinds: () => [],
  });
  expect((await siteKey.current()).asymmetricKeyType).toBe('ed25519');
});

it('delays the quit until a stop by a separate program has had its effect', async () => {
  const shell = createHandShell();
  const host = createTestHost();
  const { backgroundCommands } = startComputer({
    program: shell.program,
    siteAddress: '',
    findChrome: () => null,
    browserKinds: () => [],
    host,
  });
  const root = temporaryFolder();
  // In a WSL place, the processes are ended by a further program run inside the distribution, so
  // the stop takes time.
  const answer = askKind(startBackground(backgroundCommands), testPlace(root, 'in WSL', host), {
    command: THREE_PROCESSES,
    conversation_id: 'c',
  });
  const pids = await pidsIn(root);
  await answer;
  shell.program.quit();
  // Checked directly after the call: the first quit is recorded, but the program has not ended.
  // Once the stop has worked, a second quit follows and goes through.
  expect(shell.calls).toEqual(['quit']);
  await expect.poll(() => shell.calls).toEqual(['quit', 'quit', 'ended']);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});

// Each value has one flaw, such as a missing `place`, a null among the folders or a text where an
// object belongs. These reject with a TypeError, unlike a refusal, which is an ordinary answer
// with a reason.
it.each<[BridgeRequestKey, unknown]>([
  ['pickFolder', { wslDistribution: 1 }],
  ['makeFolder', { name: 'a' }],
  ['carryOutFolderRequest', { payload: '', signature: '' }],
  ['stopFolderWork', { conversationId: 'c', folder: null }],
  ['forgetFolder', { folder: '/a', person: 'lin' }],
  ['keepHeldFolders', { folders: [{ path: '/a' }, null], person: 'lin' }],
  ['localFolderChanges', { folder: { path: '/a', wslDistribution: null } }],
  ['localFolderCommit', { folder: { path: '/a' }, message: ['-a'] }],
])('the bridge refuses an invalid argument of %s', async (channel, value) => {
  await expect((await start()).ask(channel, value)).rejects.toThrow(TypeError);
});
