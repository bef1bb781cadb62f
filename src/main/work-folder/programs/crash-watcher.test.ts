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
const LEFT_RUNNING = 'nohup sleep 600 > log 2>&1 & echo $! > pids';
const STUBBORN_DAEMON = `setsid sh -c 'trap "" TERM; echo $$ > pids; exec sleep 600' > log 2>&1 &`;

describe('after this program was killed', () => {
  let runner: string;
  beforeAll(async () => {
    runner = await buildPageScript('../main/work-folder/testing/command-runner.ts');
  });

  it.each([
    ['linux', 'a command with its child processes', THREE_PROCESSES],
    ['linux', 'what an ended command left running', LEFT_RUNNING],
    ['linux', 'a daemon that ignores the request to end', STUBBORN_DAEMON],
    ['darwin', 'a command with its child process', 'sleep 600 & echo $$ $! > pids; wait'],
    ['darwin', 'what an ended command left running', LEFT_RUNNING],
    ['win32', 'a command in WSL with its child processes', THREE_PROCESSES],
    ['win32', 'what an ended command in WSL left running', LEFT_RUNNING],
  ])('on %s, %s is ended', async (platform, _, command) => {
    const root = temporaryFolder();
    const script = join(temporaryFolder({ 'runner.cjs': runner }), 'runner.cjs');
    const inWsl = platform === 'win32' ? [DISTRIBUTION, testWslProgram()] : [];
    const program = spawn(process.execPath, [script, root, command, platform, ...inWsl], { env: TEST_ENV });
    onTestFinished(() => void program.kill('SIGKILL'));
    const pids = await pidsIn(root);
    expect(stillRunning(pids)).toEqual(pids);
    program.kill('SIGKILL');
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });
});

it.each(BOTH_PLACES)('no watcher stays when all that a command %s has started is gone', async (where) => {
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
  const run = (command: string) => followProgram(host, commands.shellCommand(command, root), NO_LISTENERS);
  const areRunning = () =>
    started.filter(({ exitCode, signalCode }) => exitCode === null && signalCode === null);

  await run('exit 3').ended;
  await expect.poll(areRunning).toEqual([]);

  const { ended, stop } = run(LEFT_RUNNING);
  await ended;
  await expect.poll(areRunning).toHaveLength(1);
  stop();
  await expect.poll(areRunning).toEqual([]);
});
