/*
 * Runs real shell commands in temporary folders and checks their answers, their output and which
 * processes remain. `open` builds the tools for one test: the foreground and background requests
 * share one host and one place, so a test can start, read and stop the same command. Many commands
 * write process ids to a file named `pids`, which the tests read before they stop anything and
 * then compare with what still runs. Tests with hand-moved timers decide themselves when time
 * passes. Two further groups check the shortening and storing of output without any process.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { CANCELLED, done, refused } from '../../signed-requests/request-answers';
import { temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { createTestHost, pidsIn, stillRunning, THREE_PROCESSES } from '../testing/test-host';
import { ask, BOTH_PLACES, resultOf, testPlace, type Where } from '../testing/test-place';
import { createBackgroundCommands, START_GLANCE_MS } from './background-commands';
import { readBackground, startBackground, stopBackground } from './background-kinds';
import { createBackgroundOutput, MOST_KEPT_CHARACTERS } from './background-output';
import { createKeptOutput } from './kept-output';
import { createRunCommand } from './run-command';

/**
 * With `glanceMs: 0` a start answers while its command still runs. With timers moved by hand the
 * glance does not end by itself, so a start answers once its command has ended or the test lets
 * time pass.
 */
function open({
  where = 'on this computer' as Where,
  timers = systemTimers as Timers,
  glanceMs = START_GLANCE_MS,
} = {}) {
  const root = temporaryFolder({ "it's here/file": '' });
  const host = createTestHost({ timers });
  const place = testPlace(root, where, host);
  const commands = createBackgroundCommands(host, glanceMs);
  // Without this, a failing test would leave its `sleep 600` processes running for ten minutes.
  onTestFinished(() => commands.stopAll(null));
  const conversation_id = 'mine';
  return {
    root,
    host,
    commands,
    run: (args: object, signal?: AbortSignal) => ask(createRunCommand(host), place, args, signal),
    // `args` comes after the default conversation, so a test can act as another one by passing its
    // own `conversation_id`.
    start: (args: object, signal?: AbortSignal) =>
      ask(startBackground(commands), place, { conversation_id, ...args }, signal),
    read: (args: object) => ask(readBackground(commands), place, { conversation_id, ...args }),
    stop: (args: object) => ask(stopBackground(commands), place, { conversation_id, ...args }),
  };
}

describe.each(BOTH_PLACES)('a command %s', (where) => {
  it('runs in its folder without input, and returns both streams and its exit code', async () => {
    const { run, root } = open({ where });
    // After JavaScript has read the escapes, the shell sees `\"\$b\"` inside double quotes and
    // prints `"$b"` unchanged. `cat` would wait forever if the input were left open, so reaching
    // `pwd` proves that there is none.
    const command = `cat; pwd; printf '%s' "中文 'a' \\"\\$b\\" %c"; exit 3`;
    expect(await run({ command, folder: "it's here" })).toEqual(
      done({ exit_code: 3, output: `${root}/it's here\n中文 'a' "$b" %c`, cut: false, timed_out: false }),
    );
    // The text goes to the error stream in red. It comes back in the same `output` field, without
    // the colour codes.
    expect(await resultOf(run({ command: "printf '\\033[31mwrong\\033[0m\\n' >&2" }))).toMatchObject({
      exit_code: 0,
      output: 'wrong\n',
    });
  });

  it('may be longer than a Windows command line', async () => {
    const { run, host } = open({ where });
    // `:` ignores its argument, so the 30,000 characters only make the command long. `grep` must
    // find nothing: no variable containing PART may reach the command's own environment.
    const command = `: '${'中'.repeat(30_000)}'; env | grep PART; echo end`;
    expect(await resultOf(run({ command }))).toMatchObject({ output: 'end\n' });
    // Windows limits a command line to 32,767 characters, so the arguments joined together, and
    // each environment value, have to stay below that.
    if (where === 'in WSL')
      for (const { args, options } of host.started)
        for (const text of [args.join(' '), ...Object.values(options.env ?? {})])
          expect(text!.length).toBeLessThan(32_000);
  });

  it('leaves no process running when it is cancelled', async () => {
    const { run, root } = open({ where });
    const stop = new AbortController();
    const answer = run({ command: THREE_PROCESSES }, stop.signal);
    // The ids have to be read before the abort, or there might be no processes yet whose end could
    // be checked.
    const pids = await pidsIn(root);
    stop.abort();
    expect(await answer).toEqual(CANCELLED);
    // The answer may arrive slightly before the last process is gone, so this asks repeatedly.
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });

  it('returns even if a process that it left running keeps its output open, and stops that process', async () => {
    const { run, root } = open({ where });
    // The `sleep` inherits the output stream and keeps it open for ten minutes after the shell has
    // exited with 2. Waiting for the end of the stream instead of the shell would hold up the
    // answer.
    expect(await resultOf(run({ command: 'sleep 600 & echo $! > pids; echo left; exit 2' }))).toMatchObject({
      exit_code: 2,
      output: 'left\n',
    });
    const pids = await pidsIn(root);
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });

  it('in the background, continues after its request and is stopped with all its child processes', async () => {
    const { start, stop, read, root } = open({ where, glanceMs: 0 });
    const request = new AbortController();
    const { command_id } = await resultOf(start({ command: THREE_PROCESSES }, request.signal));
    // The signal belongs to the request that started the command. Aborting it after the answer
    // must not reach the command, which the next check of the ids confirms.
    request.abort();
    const pids = await pidsIn(root);
    expect(stillRunning(pids)).toEqual(pids);
    expect(await stop({ command_id })).toEqual(done({ stopped: true, exit_code: null }));
    // The command is now stopping or has ended, and `stopHeld` returns false for both, so nothing
    // is counted.
    expect(await stop({ all: true })).toEqual(done({ stopped: false, count: 0 }));
    await expect.poll(() => stillRunning(pids)).toEqual([]);
    await expect
      .poll(() => resultOf(read({ command_id })))
      .toMatchObject({ running: false, ended_by: 'agent' });
  });
});

describe.each(BOTH_PLACES)('a process %s', (where) => {
  it('in a group of its own is ended with its command', async () => {
    const { start, stop, root } = open({ where, glanceMs: 0 });
    // `timeout` moves itself into a new process group, so a signal to the shell's group alone
    // would miss it. `exec` lets `sleep` keep the id that `sh` wrote down.
    await start({ command: "cd . && timeout 900 sh -c 'echo $$ > pids; exec sleep 600'" });
    const pids = await pidsIn(root);
    await stop({ all: true });
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });

  it('that an ended command has opened, such as an editor with unsaved words, stays open', async () => {
    const { run, start, stop, root, commands, host } = open({ where });
    // The output goes to a file, so this process does not hold the command's output open, unlike
    // the `sleep` that is stopped in the test above.
    const command = 'nohup sleep 600 > log 2>&1 & echo $! > pids';
    await run({ command });
    const bySingle = await pidsIn(root);
    await start({ command });
    const pids = [...bySingle, ...(await pidsIn(root))];
    expect(new Set(pids).size).toBe(2);

    expect(await stop({ all: true })).toEqual(done({ stopped: false, count: 0 }));
    commands.stopAll(null);
    // The processes are checked only after the stops have finished. Otherwise the check could pass
    // before a wrong signal arrived.
    await Promise.all(host.stopsUnderWay);
    expect(stillRunning(pids)).toEqual(pids);
  });
});

it('a stop signals no group that has ended, because its id may already belong to a stranger', async () => {
  const { start, stop, root } = open({ glanceMs: 0 });
  // `sleep` takes no notice of the ends of its child processes, so `ps` still lists them.
  await start({ command: 'timeout 900 true & echo $$ $! > pids; exec sleep 600' });
  // `exec` gives `sleep` the shell's id, and `timeout` leads a group whose id is its own. That
  // second group has ended, but its id is still listed.
  const [shell, ended] = await pidsIn(root);
  await expect.poll(() => stillRunning([shell!, ended!])).toEqual([shell]);
  // The spy still calls the real `kill`, so the stop works while its targets are recorded.
  const kill = vi.spyOn(process, 'kill');
  onTestFinished(() => kill.mockRestore());
  await stop({ all: true });
  await expect.poll(() => stillRunning([shell!])).toEqual([]);
  // A negative id addresses a whole group. A set is compared because the same group may be
  // signalled more than once.
  expect(new Set(kill.mock.calls.map(([pid]) => pid))).toEqual(new Set([-Number(shell)]));
});

it('a stop ends what runs on in the group of an ended process', async () => {
  const { start, stop, root } = open({ glanceMs: 0 });
  // The second `sleep` never notices that `sh` has ended. The first one is only found by the group of that `sh`.
  await start({ command: "setsid sh -c 'sleep 600 & echo $$ $! > pids' & exec sleep 600" });
  // The first id belongs to the `sh` that leads the new group and ends at once, the second to the
  // `sleep` it leaves in that group.
  const [ended, left] = await pidsIn(root);
  await expect.poll(() => stillRunning([ended!, left!])).toEqual([left]);
  await stop({ all: true });
  await expect.poll(() => stillRunning([left!])).toEqual([]);
});

it('a stop ends even if processes keep moving on to new groups', async () => {
  const { start, stop, root } = open({ glanceMs: 0 });
  // Lets every remaining Perl process leave its loop, even if the stop failed to catch it.
  onTestFinished(() => writeFiles(root, { end: '' }));
  // On each round the parent exits and its child goes on in a new group, so the ids change
  // constantly. `$^T` is the start time, which children inherit, so 30 seconds after the start any
  // survivor writes `late` and exits.
  const move = 'if (time - $^T > 30) { open LATE, ">late"; exit } exit if fork; setpgrp(0, 0)';
  const moving = `perl -e 'until (-e "end") { ${move} }' &`;
  await start({ command: `${moving.repeat(30)} echo $$ > pids; exec sleep 600` });
  await pidsIn(root);
  await stop({ all: true });
  // The file would exist if the stop had needed more than 30 seconds or had waited for the
  // processes to give up.
  expect(existsSync(join(root, 'late'))).toBe(false);
});

describe('a command', () => {
  it('returns what it wrote until its time was over', async () => {
    const timers = createHandTimers();
    const { run, root } = open({ timers });
    const answer = run({ command: `echo begun; ${THREE_PROCESSES}`, seconds: 5 });
    const pids = await pidsIn(root);
    // Moves the clock by exactly the limit of 5 seconds, without a real wait. The ids were read
    // first, so `begun` had already been written.
    await timers.pass(5_000);
    expect(await answer).toEqual(done({ exit_code: null, output: 'begun\n', cut: false, timed_out: true }));
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });

  it('decodes characters that are split between two pieces of output', async () => {
    // A character has three bytes, so 600,000 bytes are 200,000 characters, one more than may be
    // returned. The head keeps 99,999 and the tail 100,000. A pipe's pieces need not end between
    // characters: 65,536 bytes end one byte into one.
    const { output, cut } = await resultOf(
      open().run({ command: "yes 字字字 | tr -d '\\n' | head -c 600000", most_output_characters: 199_999 }),
    );
    expect([output === '字'.repeat(199_999), cut]).toEqual([true, true]);
  });

  it('never starts outside the folder, in a file, or after it was cancelled', async () => {
    const { run, start, host } = open();
    for (const kind of [run, start]) {
      expect(await kind({ command: 'true', folder: '..' })).toEqual(refused('outside_folder'));
      expect(await kind({ command: 'true', folder: "it's here/file" })).toEqual(refused('not_found'));
      const stop = new AbortController();
      // The abort follows in the same turn, while the folder is still being looked up. A check
      // made only before that lookup would miss it.
      const answer = kind({ command: 'true' }, stop.signal);
      stop.abort();
      expect(await answer).toEqual(CANCELLED);
    }
    // Covers all six requests above, since both kinds use the same host.
    expect(host.started).toEqual([]);
  });

  // Can only run where zsh is absent, because the host pretends to be macOS and therefore starts
  // `/bin/zsh`.
  it.runIf(!existsSync('/bin/zsh'))('fails with the error message if the shell cannot start', async () => {
    const host = createTestHost({ platform: 'darwin' });
    const place = testPlace(temporaryFolder(), 'on this computer', host);
    const commands = createBackgroundCommands(host);
    expect(await ask(createRunCommand(host), place, { command: 'true' })).toEqual({
      outcome: 'failed',
      result: { message: 'spawn /bin/zsh ENOENT' },
    });
    const started = ask(startBackground(commands), place, {
      command: 'true',
      conversation_id: 'a',
    });
    // In the background the same failure is no failed request: the command counts as ended,
    // without an exit code.
    expect(await resultOf(started)).toMatchObject({ running: false, exit_code: null });
  });

  // The head gets half of the limit, rounded down. With 5 it keeps `ab` and the tail the last
  // three, `efg`. With 4, `a😀b` is split between head and tail but joined whole, because nothing
  // was dropped. In `a😀--😀b` something was, so both halves of an emoji are removed and `ab`
  // remains.
  it.each([
    [['ab', 'cd', 'ef'], 6, 'abcdef', false],
    [['abc', 'defg'], 5, 'abefg', true],
    [['abcdefg'], 2, 'ag', true],
    [['a😀b'], 4, 'a😀b', false],
    [['a😀--😀b'], 4, 'ab', true],
  ])('shortens the output %j to %i characters: %j', (pieces, most, output, cut) => {
    const kept = createKeptOutput(most);
    pieces.forEach(kept.add);
    expect(kept.result()).toEqual({ output, cut });
  });
});

describe('Background Commands', () => {
  it('report a command that ends at once as ended, and keep what does not fit for the first read', async () => {
    const { start, read } = open({ timers: createHandTimers() });
    // Only the first two characters fit into the answer to the start. The other eight stay unread
    // for the next request.
    const { command_id, ...rest } = await resultOf(
      start({ command: 'printf 0123456789; exit 4', most_output_characters: 2 }),
    );
    expect(rest).toEqual({ running: false, exit_code: 4, output: '01' });
    // Of the unread `23456789`, a limit of 4 keeps two characters from each end.
    expect(await read({ command_id, most_output_characters: 4 })).toEqual(
      done({ output: '2389', cut: true, running: false, exit_code: 4, ended_by: null }),
    );
    // The read before emptied the store and reset its mark for dropped output.
    expect(await resultOf(read({ command_id }))).toMatchObject({ output: '', cut: false });
  });

  it('report that output was dropped before a read, and never keep half a character', () => {
    const output = createBackgroundOutput();
    output.add('😀'.repeat(MOST_KEPT_CHARACTERS));
    output.add('\n\x1b[32mlast line\x1b[0m\r\n!');
    // Each emoji has two code units, so half of the first piece was already dropped. The 200,000
    // units left fit this limit exactly, so `cut` can only come from the earlier loss.
    const taken = output.takeAll(MOST_KEPT_CHARACTERS);
    // With the `u` flag, `\p{Cs}` matches a surrogate only if its partner is missing. `lastLines`
    // still has text here, because taking the unread output does not touch the tail.
    expect([taken.cut, /\p{Cs}/u.test(taken.output + output.lastLines().join())]).toEqual([true, false]);
    expect(output.lastLines().slice(1)).toEqual(['last line', '!']);
  });

  it('do not exceed their maximum number, even if several are started at the same time', async () => {
    const { start, stop } = open({ glanceMs: 0 });
    // Each request would allow nine, yet only three of the five may start. Because all are sent
    // together, a start must count those that are still being started.
    const answers = await Promise.all(
      Array.from({ length: 5 }, () => start({ command: 'sleep 600', most_at_once: 9 })),
    );
    expect(answers.filter(({ outcome }) => outcome !== 'done')).toEqual(
      Array(2).fill(refused('too_many_background')),
    );
    expect(await stop({ all: true })).toEqual(done({ stopped: true, count: 3 }));
  });

  it('are only shown to and stopped by their own conversation', async () => {
    const { start, read, stop, commands } = open({ glanceMs: 0 });
    const { command_id } = await resultOf(start({ command: 'echo ready; sleep 600' }));
    const other = { conversation_id: 'other' };
    expect(await read({ command_id, ...other })).toEqual(refused('background_not_found'));
    expect(await stop({ command_id, ...other })).toEqual(refused('background_not_found'));
    // Stopping everything means everything of one's own conversation, so the other one's command
    // is neither stopped nor counted.
    expect(await stop({ all: true, ...other })).toEqual(done({ stopped: false, count: 0 }));
    expect(commands.list('other')).toEqual([]);
    await expect
      .poll(() => commands.list('mine'))
      .toMatchObject([{ id: command_id, folder: '.', lastLines: ['ready'], running: true }]);
  });

  it('are stopped at their time limit', async () => {
    const timers = createHandTimers();
    const { start, read, root } = open({ timers });
    // Not awaited yet, because the clock stands still and the command does not end by itself.
    // Waiting here would block the test.
    const started = resultOf(start({ command: THREE_PROCESSES, most_seconds: 60 }));
    await pidsIn(root);
    await timers.pass(60_000);
    const { command_id } = await started;
    await expect
      .poll(() => resultOf(read({ command_id })))
      .toMatchObject({ running: false, ended_by: 'time_limit' });
  });

  it('are stopped with the processes that an ended shell left running', async () => {
    const { start, commands, root } = open({ timers: createHandTimers() });
    const started = start({ command: 'sleep 600 & echo $! > pids' });
    const pids = await pidsIn(root);
    // The shell has ended, but the `sleep` it left still holds the output open.
    await expect.poll(() => commands.list('mine')).toMatchObject([{ running: false }]);
    commands.stopAll(null);
    await started;
    await expect.poll(() => stillRunning(pids)).toEqual([]);
  });

  it('keep the last twenty ended commands of a folder', async () => {
    const { start, commands, root } = open({ timers: createHandTimers() });
    // This command starts first but ends last, because it waits for the file `go`.
    const slow = start({ command: 'echo $$ > pids; until [ -e go ]; do sleep 0.02; done' });
    await pidsIn(root);
    for (let number = 1; number <= 20; number++) await start({ command: `: ${number}` });
    writeFiles(root, { go: '' });
    await slow;
    const kept = commands.list('mine').map(({ command }) => command);
    // With 21 ended commands one has to go, and it is the one that ended first, `: 1`, not the one
    // that started first. The list itself stays in the order of the starts.
    expect([kept.length, kept[0]?.includes('until'), kept[1]]).toEqual([20, true, ': 2']);
  });
});
