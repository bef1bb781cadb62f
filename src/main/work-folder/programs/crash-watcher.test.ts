/*
 * Checks both duties of the crash watcher: it ends a command when the program that started it is
 * killed, and it leaves everything alone after a normal end. The first needs a separate runner
 * process that can be killed, while the second runs inside the test.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { beforeAll, describe, expect, it, onTestFinished } from 'vitest';
import { buildPageScript } from '../../testing/build-page-script';
import { temporaryFolder } from '../testing/temporary-folder';
import { createTestHost, pidsIn, stillRunning, TEST_ENV, THREE_PROCESSES } from '../testing/test-host';
import { BOTH_PLACES, testPlace } from '../testing/test-place';
import { DISTRIBUTION, testWslProgram } from '../testing/test-wsl';
import { followProgram } from './follow-program';

const NO_LISTENERS = { stdout: () => {}, stderr: () => {} };
/**
 * The output goes to a file, so the pipes close with the shell. Otherwise `followProgram` would
 * stop the sleeping process after its grace period.
 */
const LEFT_OPEN = 'nohup sleep 600 > log 2>&1 & echo $! > pids';

describe('after this program was killed', () => {
  let runner: string;
  beforeAll(async () => {
    runner = await buildPageScript('../main/work-folder/testing/command-runner.ts');
  });

  it.each([
    ['linux', 'a command with its child processes', THREE_PROCESSES],
    ['darwin', 'a command with its child process', 'sleep 600 & echo $$ $! > pids; wait'],
    ['win32', 'a command in WSL with its child processes', THREE_PROCESSES],
  ])('on %s, %s is ended', async (platform, _, command) => {
    const root = temporaryFolder();
    const script = join(temporaryFolder({ 'runner.cjs': runner }), 'runner.cjs');
    const inWsl = platform === 'win32' ? [DISTRIBUTION, testWslProgram()] : [];
    const program = spawn(process.execPath, [script, root, command, platform, ...inWsl], { env: TEST_ENV });
    onTestFinished(() => void program.kill('SIGKILL'));
    const pids = await pidsIn(root);
    // Without this check, processes that never ran would pass as ended.
    expect(stillRunning(pids)).toEqual(pids);
    // This signal cannot be caught, so the runner has no chance to clean up.
    program.kill('SIGKILL');
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });
});

it.each(BOTH_PLACES)(
  'no watcher stays once a command %s has ended, and none ends what it left open',
  async (where) => {
    const started: ChildProcess[] = [];
    const host = createTestHost({
      spawn(program, args, options) {
        const child = spawn(program, args, options);
        started.push(child);
        return child;
      },
    });
    const root = temporaryFolder();
    const { commands } = testPlace(root, where, host);
    // Once `ended` settles, the watcher receives a line, and its script finishes without killing.
    await followProgram(host, commands.shellCommand(LEFT_OPEN, root), NO_LISTENERS).ended;
    const pids = await pidsIn(root);
    await expect
      .poll(() => started.filter(({ exitCode, signalCode }) => exitCode === null && signalCode === null))
      .toEqual([]);
    // The command and its watcher. This proves that a watcher was started at all.
    expect(started).toHaveLength(2);
    expect(stillRunning(pids)).toEqual(pids);
  },
);
