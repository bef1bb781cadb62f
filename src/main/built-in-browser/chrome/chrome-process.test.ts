/*
 * Runs the Chrome process manager against a fake child process and hand-moved timers, and the path
 * finder against a fake file check. The fake answers DevTools commands over in-memory pipes and
 * notes commands and signals in one list, so their order can be compared. It never exits by
 * itself: a test emits `exit`, which lets a pending close finish and the next queued start begin.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { PassThrough } from 'node:stream';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { type DevToolsMessage, readMessages } from '../../devtools-pipe';
import { CLOSE_WAIT_MS, createChromeProcess } from './chrome-process';
import { createChromeFinder } from './find-chrome';

/** A Chrome with one tab left from its last run, which exits only when the test says so. */
function stubbornChrome() {
  const [toChrome, fromChrome] = [new PassThrough(), new PassThrough()];
  const heard: string[] = [];
  const targetInfos = [
    { type: 'page', targetId: 'left' },
    { type: 'service_worker', targetId: 'worker' },
  ];
  const respond = ({ id, method, params }: DevToolsMessage) => {
    heard.push([method, ...Object.values(params as object)].join(' '));
    // Each command gets the same result, which is enough because only the answer to
    // `Target.getTargets` is read. A zero byte ends each message.
    fromChrome.write(`${JSON.stringify({ id, result: { targetInfos } })}\0`);
  };
  readMessages(toChrome, (commands) => commands.forEach(respond));
  const stdio = [null, null, null, toChrome, fromChrome];
  return Object.assign(new EventEmitter(), {
    heard,
    stdio,
    kill: (signal = 'SIGTERM') => heard.push(signal),
  });
}

test('closes restored tabs, and starts in another folder only after the last Chrome has ended', async () => {
  const timers = createHandTimers();
  const started: ReturnType<typeof stubbornChrome>[] = [];
  const chrome = createChromeProcess({
    findChrome: () => 'chrome',
    spawn: () => (started[started.length] = stubbornChrome()) as unknown as ChildProcess,
    timers,
  });
  const [first, same] = await Promise.all([chrome.connect('lin'), chrome.connect('lin')]);
  expect(same).toBe(first);
  const { heard } = started[0]!;
  // `splice(0)` also empties the list, so the later checks see only what closing adds. The service
  // worker is left alone.
  expect(heard.splice(0)).toEqual(['Target.getTargets', 'Target.closeTarget left']);

  const closing = chrome.close();
  const next = chrome.connect('chen');
  await expect.poll(() => heard).toEqual(['Browser.close']);
  // With a wait of 10,000 ms, SIGTERM is due at 10,000 and SIGKILL at 20,000, so this passes both.
  await timers.pass(2 * CLOSE_WAIT_MS);
  expect([heard, started.length, chrome.isRunning()]).toEqual([
    ['Browser.close', 'SIGTERM', 'SIGKILL'],
    1,
    true,
  ]);

  started[0]!.emit('exit');
  await closing;
  expect(await next).not.toBe(first);
  expect(started).toHaveLength(2);
});

test('a Chrome that hangs at its start is ended, and does not delay later starts', async () => {
  const timers = createHandTimers();
  const hanging = stubbornChrome();
  // Nothing reads this new pipe, so the fake never hears or answers `Target.getTargets`, and the
  // start hangs.
  hanging.stdio[3] = new PassThrough();
  const next = [hanging, stubbornChrome()];
  const spawnNext = () => next.shift() as unknown as ChildProcess;
  const chrome = createChromeProcess({ findChrome: () => 'chrome', spawn: spawnNext, timers });
  const failed = expect(chrome.connect('lin')).rejects.toThrow('longer than');
  const second = chrome.connect('lin');
  await timers.pass(60_000);
  // The kill timers are only set once the start has timed out, so this wait must stay separate
  // from the one before.
  await timers.pass(2 * CLOSE_WAIT_MS);
  expect(hanging.heard).toEqual(['SIGTERM', 'SIGKILL']);
  hanging.emit('exit');
  await failed;
  expect(await second).not.toBeNull();
});

test('has no connection if Chrome is not installed, and fails if the program cannot start', async () => {
  const timers = createHandTimers();
  expect(await createChromeProcess({ findChrome: () => null, spawn, timers }).connect('lin')).toBeNull();

  // A missing program makes `spawn` emit `error`. That counts as an end too, so the pipes close
  // and the process count falls.
  const missing = createChromeProcess({ findChrome: () => '/no/such/chrome', spawn, timers });
  await expect(missing.connect('lin')).rejects.toThrow('The connection to Chrome closed.');
  expect(missing.isRunning()).toBe(false);
});

test.each([
  ['win32', 'C:\\Users\\lin\\Local\\Google\\Chrome\\Application\\chrome.exe', true],
  ['darwin', '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome', true],
  ['linux', '/usr/bin/google-chrome', true],
  ['linux', '/usr/bin/chromium', false],
  ['linux', 'google-chrome', false],
])('on %s, %s is recognised as Google Chrome: %s', (platform, path, isFound) => {
  // The entry `.` must be skipped: joined with the name it gives `google-chrome`, which the last
  // row expects not to be found.
  const env = { LOCALAPPDATA: 'C:\\Users\\lin\\Local', PATH: '.:/usr/bin' };
  expect(createChromeFinder({ platform, env, exists: (place) => place === path })()).toBe(
    isFound ? path : null,
  );
});
