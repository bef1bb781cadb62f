/*
 * Checks how programs are found, started, read and stopped, mostly by running real processes.
 * Where git's behaviour matters, a small shell script takes its place: the test writes it to a
 * temporary folder and puts that folder first on the PATH of a test host. Such scripts write their
 * process ids to a file named `pids`, from which a test learns what must still run or must be
 * gone. Limits of time are mostly passed by hand timers, while the processes themselves run in
 * real time, so their end is polled for. The Windows cases run on any system, because the platform
 * and the variables are parameters.
 */
import { spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { describe, expect, it } from 'vitest';
import { systemTimers } from '@velmora/core/time/timers';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createGit, OUTPUT_NOT_READ, OUTPUT_TOO_LONG, PERSONS_STEP } from '../git/create-git';
import { FILTER_NOT_TURNED_OFF } from '../git/repository-filters';
import { temporaryFolder } from '../testing/temporary-folder';
import { createTestHost, pidsIn, stillRunning } from '../testing/test-host';
import { testPlace } from '../testing/test-place';
import { awaitEnd } from './await-end';
import { CLOSE_GRACE_MS, followProgram } from './follow-program';
import { createGitFinder } from './program-paths';
import { runProgram } from './run-program';
import { shellCommand } from './shell-command';
import { SOFT_STOP_MS } from './stop-tree';

/**
 * For tests that don't look at the output. Some of them replace `stdout` to count what arrives.
 */
const NO_LISTENERS = { stdout: () => {}, stderr: () => {} };

it('does not run a git that lies in the folder, even with the working folder on the PATH', async () => {
  const root = temporaryFolder({ git: '#!/bin/sh\n: > ran' });
  // Both `.` and the empty entry mean the working folder. The search for git drops them because
  // they are not absolute, so it only gets to the real PATH behind them.
  const host = createTestHost({ env: { PATH: ['.', '', process.env.PATH].join(delimiter) } });
  const repository = await createGit({ host }).repositoryOf(
    testPlace(root, 'on this computer', host),
    'read',
  );
  // This answer can only come from a real git, as the script in the folder prints nothing. The
  // missing file `ran` shows that the script was not run by any other route either.
  expect([repository, existsSync(join(root, 'ran'))]).toEqual([
    { ok: false, reason: 'not_a_repository' },
    false,
  ]);
});

it('kills git if it does not end when it is asked to', async () => {
  // A signal that is ignored with `trap ""` stays ignored in child processes, so neither the shell
  // nor its `sleep` reacts to SIGTERM. The file gets both ids, and only a kill that reaches both
  // lets the test pass.
  const root = temporaryFolder({ 'bin/git': '#!/bin/sh\ntrap "" TERM; sleep 600 & echo $$ $! > pids; wait' });
  const timers = createHandTimers();
  const host = createTestHost({ timers, env: { PATH: `${root}/bin${delimiter}${process.env.PATH}` } });
  const started = testPlace(root, 'on this computer', host).commands.gitCommand(
    [],
    root,
    {},
    { asGroup: true },
  );
  const git = followProgram(host, started, NO_LISTENERS);
  const pids = await pidsIn(root);
  git.stop();
  // Nothing is killed until the time for a soft stop has passed, and with hand timers it cannot
  // pass by itself.
  expect(stillRunning(pids)).toEqual(pids);
  await timers.pass(SOFT_STOP_MS);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});

it('reads a full pipe to its end, even if the computer is busy until after the grace period', async () => {
  const host = createTestHost({
    timers: {
      ...systemTimers,
      // Runs each callback at the next microtask, so a grace period is over as soon as it begins.
      // The returned function cancels nothing.
      after: (_ms, run) => {
        queueMicrotask(run);
        return () => {};
      },
    },
    spawn(program, args, options) {
      // This calls the imported `spawn`, because a shorthand method does not bind its own name.
      // Reading is held back until the exit, so that output is still waiting in the pipe when the
      // grace period is over.
      const child = spawn(program, args, options);
      child.stdout?.pause();
      return child.once('exit', () => child.stdout?.resume());
    },
  });
  const place = testPlace('/', 'on this computer', host);
  let length = 0;
  const command = place.commands.shellCommand('head -c 150000 /dev/zero', '/');
  await followProgram(host, command, { ...NO_LISTENERS, stdout: (bytes) => (length += bytes.length) }).ended;
  expect(length).toBe(150_000);
});

it('leaves the main process free while a program writes without end', async () => {
  const host = createTestHost();
  const command = testPlace('/', 'on this computer', host).commands.shellCommand('yes', '/');
  let pieces = 0;
  const program = followProgram(host, command, { ...NO_LISTENERS, stdout: () => pieces++ });
  let mostInATurn = 0;
  // `nextTurn` waits for one turn of the event loop. If the output were read as fast as `yes`
  // writes it, many pieces would arrive between two turns, and timers and other events would have
  // to wait.
  while (pieces < 500) {
    const before = pieces;
    await nextTurn();
    mostInATurn = Math.max(mostInATurn, pieces - before);
  }
  program.stop();
  expect(mostInATurn).toBeLessThan(4);
  await program.ended;
});

it('a git command that only reads fails if its output stays open, because an incomplete output would look valid', async () => {
  // The script exits at once, but `sleep` inherits its output and keeps it open. So the exit is
  // reported while the end of the output is not.
  const root = temporaryFolder({ 'bin/git': '#!/bin/sh\nsleep 600 & echo $! > pids' });
  const timers = createHandTimers();
  const host = createTestHost({ timers, env: { PATH: `${root}/bin${delimiter}${process.env.PATH}` } });
  // Each poll below passes a second, and git's exit may only be reported after many polls.
  const git = createGit({ host, mostSeconds: PERSONS_STEP.mostSeconds });
  const place = testPlace(root, 'on this computer', host);
  for (const [options, answer] of [
    [{}, { ok: false, reason: 'git_failed', message: OUTPUT_NOT_READ }],
    [PERSONS_STEP, { ok: true, value: { code: 0 } }],
  ] as const) {
    const ran = git.run(place, ['status'], options);
    const [pid] = await pidsIn(root);
    let heard: unknown;
    // The answer is stored instead of awaited, because it only comes after the timers have been
    // moved on, which the poll below does.
    void ran.then((value) => (heard = value));
    const afterTheGrace = async () => {
      await timers.pass(CLOSE_GRACE_MS);
      return heard;
    };
    await expect.poll(afterTheGrace).toMatchObject(answer);
    // `process.kill` throws if no process has this id, so the line also notices if the `sleep` is
    // already gone. The file is removed so that the second round cannot read the id of the first.
    process.kill(Number(pid), 'SIGKILL');
    rmSync(join(root, 'pids'));
  }
});

it('ends git at the limit of its output, and does not read a repository whose list of settings never ends', async () => {
  // `exec` keeps the process id, so the id in the file is that of the endless `yes`.
  const root = temporaryFolder({ 'bin/git': '#!/bin/sh\necho $$ > pids; exec yes' });
  const env = { PATH: `${root}/bin${delimiter}${process.env.PATH}` };
  const host = createTestHost({ timers: createHandTimers(), env });
  const git = createGit({ host });
  const place = testPlace(root, 'on this computer', host);
  // With a limit of 10 bytes the output is cut and git is ended. For a step of the person this
  // counts as a success with code 0, although `yes` never exits by itself.
  const cut = await git.run(place, ['diff'], { ...PERSONS_STEP, mostBytes: 10 });
  expect(cut).toMatchObject({ ok: true, value: { code: 0 } });
  expect(await git.run(place, ['status'])).toMatchObject({ ok: false, message: FILTER_NOT_TURNED_OFF });
  // Each start overwrites the file, so this is the git that was started last.
  const pids = await pidsIn(root);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});

it('stops a git command that reads and prints without end, but lets a step of the person continue', async () => {
  // The first matching case wins. A call with `--list` prints nothing, so the list of settings is
  // empty and the command itself gets its turn. `status` then never stops writing, while other
  // commands write 20 MB and exit with 3.
  const root = temporaryFolder({
    'bin/git': `#!/bin/sh
case "$*" in
  *--list*) ;;
  *status*) echo $$ > pids; exec yes;;
  *) head -c 20000000 /dev/zero; exit 3;;
esac`,
  });
  const host = createTestHost({ env: { PATH: `${root}/bin${delimiter}${process.env.PATH}` } });
  const git = createGit({ host });
  const place = testPlace(root, 'on this computer', host);
  expect(await git.run(place, ['status'])).toMatchObject({ ok: false, message: OUTPUT_TOO_LONG });
  const pids = await pidsIn(root);
  await expect.poll(() => stillRunning(pids)).toEqual([]);
  // `ok` only tells that git ran to its end. Its own failure is in `code`, which survives the long
  // output.
  expect(await git.run(place, ['commit'], PERSONS_STEP)).toMatchObject({ ok: true, value: { code: 3 } });
});

it('reports a program that cannot start or exceeds its time, and never throws', async () => {
  const timers = createHandTimers();
  const host = createTestHost({ timers });
  expect(await runProgram(host, '/no/program', [], 1)).toMatchObject({
    exitCode: null,
    stderr: expect.stringContaining('ENOENT'),
  });
  // A missing program is reported by an event after the start, but a null byte makes `spawn`
  // itself throw. `runProgram` must turn both into a result, with the message added to `stderr`.
  expect(await runProgram(host, '/bin/sh', ['\0'], 1)).toMatchObject({
    exitCode: null,
    stderr: expect.stringContaining('null bytes'),
  });
  const sleeping = runProgram(host, '/bin/sleep', ['600'], 1);
  await timers.pass(1_000);
  expect(await sleeping).toMatchObject({ exitCode: null, timedOut: true });
});

it('asks the shell for its PATH once on macOS, unless the program was started from a terminal', async () => {
  // The greeting comes before the marked line, and the `sleep` keeps the output open after the
  // shell has exited. The PATH must be found in spite of both.
  const home = temporaryFolder({
    '.profile': 'echo 歡迎; PATH="$HOME/.tools:$PATH"; sleep 600 & echo $! > ~/pids',
  });
  const env = { HOME: home, SHELL: '/bin/sh', PATH: '/usr/bin:/bin' };
  const host = createTestHost({ platform: 'darwin', env });
  // The second call comes while the first is under way and gets the same promise, so only one
  // shell is started.
  await Promise.all([host.whenPathIsComplete(), host.whenPathIsComplete()]);
  await pidsIn(home);
  // The system's own profile may also have changed the PATH.
  expect(host.env.PATH).toMatch(new RegExp(`^${home}/.tools(:/[^:\\n]+)+$`));
  expect(host.started).toHaveLength(1);

  for (const there of [
    createTestHost({ platform: 'darwin', env: { ...env, TERM: 'xterm' } }),
    createTestHost({ env }),
  ]) {
    await there.whenPathIsComplete();
    expect(there.started).toEqual([]);
  }
});

describe('on Windows', () => {
  const env = { SystemRoot: 'C:\\Windows' };

  it("passes a command to the system's PowerShell only in encoded form", () => {
    const command = 'echo "%PATH%" \'中文\'';
    const { program, args } = shellCommand(command, { platform: 'win32', env });
    expect(program).toBe('C:\\Windows\\System32\\WindowsPowerShell\\v1.0\\powershell.exe');
    expect(args.slice(0, -1).join(' ')).toBe(
      '-NoProfile -NonInteractive -ExecutionPolicy Bypass -EncodedCommand',
    );
    // The first line sets the encoding of the output. The second must equal the command exactly,
    // with its quotes, percent signs and Chinese characters.
    const lines = Buffer.from(args.at(-1)!, 'base64').toString('utf16le').split('\n');
    expect(lines).toEqual([expect.stringContaining('UTF8'), command]);
  });

  it('passes a command from a file if it is too long for a command line', () => {
    const scriptOf = (command: string) => {
      const { args } = shellCommand(command, { platform: 'win32', env });
      expect(args.join(' ').length).toBeLessThan(32_000);
      return Buffer.from(args.at(-1)!, 'base64').toString('utf16le');
    };
    // 11,000 characters are 22,000 bytes in UTF-16 and 29,336 characters in base64. With the fixed
    // first line and the options this stays below 32,000, so the command is passed directly. The
    // next one has over 40,000 characters and needs a file.
    expect(scriptOf('x'.repeat(11_000))).toContain('xxx');
    const long = `echo "${'中文'.repeat(20_000)}"`;
    const script = scriptOf(long);
    const [, file] = /ReadAllText\('(.*)'\)/.exec(script)!;
    // The file also holds a last line that sets the exit code, so it contains the command but does
    // not equal it.
    expect(readFileSync(file!, 'utf8')).toMatch(long);
    expect(script).toContain(`Remove-Item -Recurse -LiteralPath '${dirname(file!)}'`);
    // The script that would delete the folder is never run here.
    rmSync(dirname(file!), { recursive: true });
  });

  it('only looks for git on the PATH, and returns a full path even if there is none', () => {
    const bin = temporaryFolder({ 'git.exe': '#!' });
    const gitOn = (PATH: string) => createTestHost({ platform: 'win32', env: { ...env, PATH } }).gitProgram();
    // The relative entry is skipped, and the quotes that Windows allows around a folder are
    // removed before the path is joined.
    expect(gitOn(`.${delimiter}"${bin}"`)).toBe(join(bin, 'git.exe'));
    expect(gitOn('.')).toBe('C:\\Windows\\System32\\git.exe');
  });

  it("does not run the placeholder for git of a Mac without Apple's tools, until they are installed", () => {
    let hasAppleTools = false;
    const gitOn = (PATH: string) => createGitFinder('darwin', { PATH }, () => hasAppleTools);
    // The same finder is called again after the tools are installed. It must not have remembered
    // its first answer.
    const system = gitOn('/usr/bin');
    expect(existsSync(system())).toBe(false);
    const bin = temporaryFolder({ git: '#!' });
    // A git in an earlier folder is used even without the tools, because only the system's git can
    // be the placeholder.
    expect(gitOn(`${bin}:/usr/bin`)()).toBe(join(bin, 'git'));
    hasAppleTools = true;
    expect(system()).toBe('/usr/bin/git');
  });

  it('ends a process tree with taskkill, and waits until taskkill has ended', async () => {
    const pids: (number | undefined)[] = [];
    const host = createTestHost({
      platform: 'win32',
      env,
      spawn(program, _args, options) {
        // Every program is replaced by a `sleep`: `taskkill` ends at once, and the shell would run
        // for 10 minutes.
        const child = spawn('sleep', [program.endsWith('taskkill.exe') ? '0' : '600'], options);
        pids.push(child.pid);
        return child;
      },
    });
    const shell = followProgram(
      host,
      testPlace('/', 'on this computer', host).commands.shellCommand('x', '/'),
      NO_LISTENERS,
    );
    shell.stop();
    // The stop must be registered as soon as `stop` returns, because the program waits for this
    // set before it quits.
    expect(host.stopsUnderWay.size).toBe(1);
    await shell.ended;
    expect(host.stopsUnderWay.size).toBe(0);
    expect(host.started).toMatchObject([
      { options: { detached: false, windowsHide: true } },
      { program: 'C:\\Windows\\System32\\taskkill.exe', args: ['/PID', String(pids[0]), '/T', '/F'] },
    ]);
  });
});

it.each([
  ['after its exit keeps its exit code', true, { exitCode: 0, timedOut: false, cancelled: false }],
  ['before its exit has none', false, { exitCode: null, timedOut: false, cancelled: true }],
])('a program that is cancelled %s', async (_, hasExited, answer) => {
  let stop = () => {};
  // The executor runs at once, so `stop` already has its final value when `program` is put
  // together below. In both rows `ended` gives the exit code 0, so a null in the answer can only
  // come from the cancelling.
  const ended = new Promise<{ exitCode: number }>((resolve) => (stop = () => resolve({ exitCode: 0 })));
  const exited = hasExited ? Promise.resolve({ exitCode: 0 }) : ended;
  const cancel = new AbortController();
  const program = { exited, ended, stop };
  const awaited = awaitEnd(program, { seconds: 1, signal: cancel.signal, timers: createHandTimers() });
  // The exit is reported one turn later.
  await new Promise(setImmediate);
  cancel.abort();
  expect(await awaited).toEqual(answer);
});
