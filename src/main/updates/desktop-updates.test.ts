/*
 * Tests how a finished download becomes a replaced program on Windows and macOS, when a ready
 * update is withdrawn, and how a starting program gives way to a running switch. `start` builds
 * the updates from hand-made parts and hands back the listeners they registered, so a test itself
 * plays the self-updater, the installer and the quitting program. What those parts are asked to do
 * lands in one ordered `calls` list, whose first entry is the feed configuration. Asynchronous
 * results are awaited with `expect.poll`. All tests share one temporary folder, where a version's
 * file has the same name in every test.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import type { ReadyUpdate } from '../../shared/ready-update';
import type { MacProgram } from '../desktop-shell/desktop-shell';
import { NO_UPDATES } from './desktop-updates';
import type { InstallerRun } from './run-installer-apart';
import { runInstallerApart } from './run-installer-apart';
import type { SelfUpdater, UpdateDownload } from './self-updater';
import { startDesktopUpdates, type UpdateParts } from './start-desktop-updates';
import { leaveStartToUpdateSwitch } from './update-switch-start';
import { ALL_USERS, PREPARED } from './windows-installer';

let folder: string;
let warn: ReturnType<typeof vi.spyOn>;
beforeAll(() => void (folder = mkdtempSync(join(tmpdir(), 'velmora-updates-'))));
afterAll(() => rmSync(folder, { recursive: true }));
// Vitest runs a function returned from `beforeEach` after the test, so every test gets a new spy
// without the warnings of the one before.
beforeEach(() => {
  warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  return () => warn.mockRestore();
});

/**
 * The checksum always belongs to the default content, so any other `content` yields a damaged
 * download. Calling it again with the same version overwrites the file and makes it intact again.
 */
function downloadOf(version: string, content = `installer ${version}`): UpdateDownload {
  const file = join(folder, `velmora-${version}.exe`);
  writeFileSync(file, content);
  return { version, file, sha512: createHash('sha512').update(`installer ${version}`).digest('base64') };
}

/** Starts an installed program. Each time it prepares an update, the installer exits with the next of `exitCodes`. */
async function start(
  options: Partial<UpdateParts> & { exitCodes?: number[]; canPrepare?: boolean; switchStarts?: boolean } = {},
) {
  const { exitCodes = [PREPARED], canPrepare = true, switchStarts = true, ...others } = options;
  // `shift` below empties this list. The copy keeps the caller's array whole, which matters where
  // one test passes the same `parts` to `start` twice.
  const codes = [...exitCodes];
  const timers = createHandTimers();
  const calls: string[] = [];
  const told: ReadyUpdate[] = [];
  const runs: { finish: (exitCode: number) => void }[] = [];
  let found: { version: string } | null = null;
  // These stay without effect until the updates register their listeners, which replace them.
  let downloaded: (download: UpdateDownload) => void = () => {};
  let ended: (exitCode: number) => void = () => {};
  let held = () => {};
  let failed: (error: unknown) => void = () => {};
  const withdrawn = vi.fn();
  const updater: SelfUpdater = {
    configure: ({ feedAddress, installsOnQuit }) => void calls.push(`feed ${feedAddress} ${installsOnQuit}`),
    // Reads `found` at the time of the check, so `find` can make a newer build appear after the
    // start.
    check: () => Promise.resolve(found),
    onDownloaded: (listener) => ((downloaded = listener), () => {}),
    onError: (listener) => ((failed = listener), () => {}),
    quitAndInstall: () => void calls.push('quit and install'),
    // `push` returns the new length, which is at least 1, so this records the call and reports a
    // successful start in one expression.
    install: ({ reopen }) => calls.push(`install${reopen ? ' and reopen' : ''}`) > 0,
  };
  const runInstaller = (_file: string, args: readonly string[]): InstallerRun => {
    calls.push(args.join(' '));
    const code = codes.shift();
    // Once the codes are used up, a run stays open until the test calls `finish` on its entry in
    // `runs`. With `exitCodes: [PREPARED]`, the first run ends by itself and the second one
    // becomes `runs[0]`.
    const exited =
      code === undefined ? new Promise<number>((finish) => runs.push({ finish })) : Promise.resolve(code);
    return { started: Promise.resolve(switchStarts), exited };
  };
  // `others` is spread last, so a test can replace any of these parts, even with `undefined` as
  // for `mac`.
  const update = await startDesktopUpdates({
    updater: () => Promise.resolve(updater),
    siteAddress: 'https://site.test',
    buildNumber: 25,
    platform: 'win32',
    packaged: true,
    mac: {
      isInApplicationsFolder: () => true,
      onUpdateHeld: (listener) => ((held = listener), () => {}),
    } as MacProgram,
    windows: {
      whenQuitting: (listener) => ((ended = listener), () => {}),
      quit: () => void calls.push('quit'),
      runInstaller,
      canPrepare: () => Promise.resolve(canPrepare),
      processId: 7,
      // Waits follow the hand timers, so a pause before another try ends only when a test lets
      // that time pass.
      wait: (ms) => new Promise((done) => timers.after(ms, done)),
    },
    onReady: (ready) => void told.push(ready),
    onWithdrawn: withdrawn,
    closeWindowsThen: (step) => step(),
    openAWindow: () => void calls.push('open a window'),
    timers,
    ...others,
  });
  return {
    update,
    timers,
    calls,
    told,
    runs,
    find: (version: string) => void (found = { version }),
    // The wrapper looks up the variable at each call. Returning the variable itself would fix the
    // value it has at this moment.
    downloaded: (download: UpdateDownload) => downloaded(download),
    ended: (exitCode: number) => ended(exitCode),
    held: () => held(),
    failed: () => failed(new Error('The download failed.')),
    withdrawn,
  };
}

describe('if the program cannot replace itself', () => {
  it.each<[string, Partial<UpdateParts>]>([
    ['a run that is not packaged', { packaged: false }],
    ['a build of number 0', { buildNumber: 0 }],
    ['Linux', { platform: 'linux' }],
    ['macOS outside the Applications folder', { platform: 'darwin', mac: undefined }],
    ['a site without encryption', { siteAddress: 'http://site.test' }],
  ])('%s: no updates', async (_, parts) => {
    const updater = vi.fn();
    // `toBe` compares identity: the shared `NO_UPDATES` object must come back, and the factory for
    // the self-updater must not even be called.
    expect((await start({ ...parts, updater })).update).toBe(NO_UPDATES);
    expect(updater).not.toHaveBeenCalled();
  });
});

describe('Windows', () => {
  it('prepares a download and replaces the program when it ends', async () => {
    const { update, calls, told, find, downloaded, ended } = await start();
    expect(await update.checkNow()).toEqual({ kind: 'latest' });
    find('2.0.0');
    expect(await update.checkNow()).toEqual({ kind: 'downloading', version: '2.0.0', way: 'prepared' });
    const download = downloadOf('2.0.0');
    downloaded(download);
    // The same download is reported twice, yet the calls below contain a single
    // `--prepare-update`.
    downloaded(download);
    await expect.poll(() => told).toEqual([{ version: '2.0.0', way: 'prepared' }]);
    expect(await update.checkNow()).toEqual({ kind: 'ready', update: update.readyUpdate() });
    // The program's end is reported three times, first with a failing exit code, but only one
    // switch may start.
    ended(1);
    ended(0);
    ended(0);
    expect(calls).toEqual([
      'feed https://site.test/download/desktop/windows false',
      '--prepare-update /S',
      '--switch-update --wait-pid=7',
    ]);
  });

  it('restarts with a prepared build, and starts nothing else when it quits', async () => {
    const { update, calls, told, downloaded, ended } = await start();
    // Nothing is ready yet, so this must do nothing. Otherwise its calls would show up in the list
    // checked at the end.
    update.restartNow();
    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => told).toHaveLength(1);
    update.restartNow();
    await expect.poll(() => calls.at(-1)).toBe('quit');
    ended(0);
    // Skips the feed and the preparation. The switch has to start before the program quits, and
    // the `ended(0)` above must not add a second one.
    expect(calls.slice(2)).toEqual(['--switch-update --wait-pid=7 --reopen', 'quit']);
  });

  it.each([
    ['in a folder of all users', { canPrepare: false }, 0],
    ['if the installer cannot write in the folder', { exitCodes: [ALL_USERS] }, 1],
  ])('runs the installer when the program closes, %s', async (_, parts, prepares) => {
    const { calls, told, downloaded, ended } = await start(parts);
    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => told).toEqual([{ version: '2.0.0', way: 'install-at-close' }]);
    // Counts the installer runs after the feed entry: none if the folder rules out preparing, one
    // if the installer itself answers with `ALL_USERS`, which is not tried again.
    expect(calls.slice(1)).toHaveLength(prepares);
    ended(0);
    expect(calls.at(-1)).toBe('install');
    // A second program takes the other path, a restart instead of a plain close. There the
    // installer must also reopen the program.
    const again = await start(parts);
    again.downloaded(downloadOf('2.0.0'));
    await expect.poll(() => again.told).toHaveLength(1);
    again.update.restartNow();
    expect(again.calls.slice(-2)).toEqual(['install and reopen', 'quit']);
  });

  it('prepares again after a failure, and then installs when the program closes', async () => {
    const { timers, told, calls, downloaded } = await start({ exitCodes: [2, 2, 3] });
    downloaded(downloadOf('2.0.0'));
    // Each poll moves the hand timers on by 30 seconds before it looks, so the test need not know
    // when exactly each new try begins.
    const toldLater = async () => {
      await timers.pass(30_000);
      return told;
    };
    await expect.poll(toldLater).toEqual([{ version: '2.0.0', way: 'install-at-close' }]);
    expect(calls.filter((call) => call.startsWith('--prepare'))).toHaveLength(3);
    // The warning names the exit code of the last try, 3, and not the 2 of the earlier ones.
    expect(warn).toHaveBeenCalledWith(
      'The Desktop Update could not be prepared (3); it is installed when the program closes.',
    );
  });

  it('prepares no file that was changed after a failed try, but accepts an intact one later', async () => {
    const { timers, told, calls, downloaded } = await start({ exitCodes: [2, PREPARED] });
    const download = downloadOf('2.0.0');
    downloaded(download);
    // Two calls are the feed and the first, failed preparation. The file may change only after
    // that, or the first try would already meet the changed one.
    await expect.poll(() => calls).toHaveLength(2);
    writeFileSync(download.file, 'Installer 2.0.0');
    const isOver = async () => {
      await timers.pass(30_000);
      // Also stops at a forbidden second preparation, so that the next check fails with a clear
      // count and not with a timeout.
      return calls.length > 2 || !existsSync(download.file);
    };
    await expect.poll(isOver).toBe(true);
    expect(calls).toHaveLength(2);

    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => told).toEqual([{ version: '2.0.0', way: 'prepared' }]);
  });

  it('reports only the newest of two downloads', async () => {
    // Without exit codes both preparations stay open, which lets 3.0.0 arrive while 2.0.0 is still
    // being prepared.
    const { told, runs, downloaded } = await start({ exitCodes: [] });
    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => runs).toHaveLength(1);
    downloaded(downloadOf('3.0.0'));
    runs[0]!.finish(PREPARED);
    await expect.poll(() => runs).toHaveLength(2);
    runs[1]!.finish(PREPARED);
    await expect.poll(() => told).toEqual([{ version: '3.0.0', way: 'prepared' }]);
  });

  it('closes no window for a restart while a newer build replaces the prepared one', async () => {
    const closeWindowsThen = vi.fn();
    const { update, told, runs, downloaded, withdrawn } = await start({
      exitCodes: [PREPARED],
      closeWindowsThen,
    });
    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => told).toHaveLength(1);
    // The only exit code went to 2.0.0, so the preparation of 3.0.0 stays open as `runs[0]`. Until
    // it finishes, the older build is withdrawn and a restart has nothing to open.
    downloaded(downloadOf('3.0.0'));
    update.restartNow();
    expect(closeWindowsThen).not.toHaveBeenCalled();
    expect(withdrawn).toHaveBeenCalledOnce();
    await expect.poll(() => runs).toHaveLength(1);
    runs[0]!.finish(PREPARED);
    await expect.poll(() => told).toHaveLength(2);
    update.restartNow();
    expect(closeWindowsThen).toHaveBeenCalledOnce();
  });

  it.each(['a later download fails', 'the restart is asked for'])(
    'withdraws a ready update if its file is missing when %s, and accepts it again later',
    async (moment) => {
      const closeWindowsThen = vi.fn();
      const { update, told, downloaded, failed, withdrawn } = await start({
        exitCodes: [PREPARED, PREPARED],
        closeWindowsThen,
      });
      const download = downloadOf('2.0.0');
      downloaded(download);
      await expect.poll(() => told).toHaveLength(1);
      rmSync(download.file);
      if (moment === 'a later download fails') failed();
      else update.restartNow();
      // Checked without polling: the withdrawal has to happen within the call to `failed` or
      // `restartNow` itself.
      expect(withdrawn).toHaveBeenCalledOnce();
      expect(closeWindowsThen).not.toHaveBeenCalled();
      expect(update.readyUpdate()).toBeNull();
      downloaded(downloadOf('2.0.0'));
      await expect.poll(() => told).toHaveLength(2);
    },
  );

  it.each(['prepared', 'install-at-close'])(
    'runs no file that was changed after its download: %s',
    async (way) => {
      const { update, calls, told, downloaded, ended } = await start({ canPrepare: way === 'prepared' });
      const download = downloadOf('2.0.0');
      downloaded(download);
      await expect.poll(() => told).toEqual([{ version: '2.0.0', way }]);
      const before = calls.length;
      writeFileSync(download.file, 'Installer 2.0.0');
      ended(0);
      // Written once more so that the restart meets a changed file too, whatever the end of the
      // program left in the folder.
      writeFileSync(download.file, 'Installer 2.0.0');
      update.restartNow();
      // Reopening a window is the only call allowed here: no switch, no installer and no quitting.
      await expect.poll(() => calls.slice(before)).toEqual(['open a window']);
      expect(update.readyUpdate()).toBeNull();
    },
  );

  it('keeps the program running and opens a window again if the switch does not start', async () => {
    const { update, calls, told, downloaded } = await start({ switchStarts: false });
    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => told).toHaveLength(1);
    update.restartNow();
    // Whether the switch started is known only through a promise, so right after the call the
    // restart is still under way.
    expect(update.isRestarting()).toBe(true);
    await expect.poll(() => calls.at(-1)).toBe('open a window');
    expect(calls).not.toContain('quit');
    expect(update.isRestarting()).toBe(false);
  });

  it('never runs a download with one changed byte, but accepts an intact one later', async () => {
    const { told, calls, downloaded } = await start();
    const damaged = downloadOf('2.0.0', 'Installer 2.0.0');
    downloaded(damaged);
    // The removed file shows that the check is over. The single call left is the feed, so no
    // installer ran.
    await expect.poll(() => existsSync(damaged.file)).toBe(false);
    expect(warn).toHaveBeenCalledWith('The downloaded Desktop Update is damaged and was dropped.');
    expect(calls).toHaveLength(1);
    downloaded(downloadOf('2.0.0'));
    await expect.poll(() => told).toHaveLength(1);
  });
});

describe('macOS', () => {
  it("reports a build when the system's updater has it", async () => {
    const { update, calls, told, downloaded, held } = await start({ platform: 'darwin' });
    const download = (version: string) => downloaded({ version, file: 'zip', sha512: undefined });
    download('2.0.0');
    expect(told).toEqual([]);
    held();
    // 2.0.0 was already reported, so its second download changes nothing. 3.0.0 differs from the
    // reported version and clears `held`, so it waits for the next `held()`.
    download('2.0.0');
    download('3.0.0');
    expect(told.map(({ version }) => version)).toEqual(['2.0.0']);
    held();
    expect(told.map(({ version }) => version)).toEqual(['2.0.0', '3.0.0']);
    update.restartNow();
    expect(calls).toEqual(['feed https://site.test/download/desktop/macos true', 'quit and install']);
  });
});

describe('a start while an Update Switch runs', () => {
  const START = 1_000_000;
  const startAfter = (ms: number | null, { endsMeanwhile = false, platform = 'win32' } = {}) => {
    // The running switch is known by a mark written at `START`, and `now` lies `ms` later. With
    // `null` there is no mark at all.
    const files = new Map(ms === null ? [] : [['update-switch.running', START]]);
    const left = leaveStartToUpdateSwitch({
      platform,
      packaged: true,
      folder: '',
      now: () => START + (ms ?? 0),
      files: {
        writtenAt: (path) => files.get(path),
        write(path) {
          files.set(path, START);
          // Removes the running mark at the very moment the other one is written, which imitates a
          // switch that ends between the two steps.
          if (endsMeanwhile) files.delete('update-switch.running');
        },
        remove: (path) => void files.delete(path),
      },
    });
    // The decision comes first, followed by the marks that are left, in the order they were
    // written.
    return [left, ...files.keys()];
  };

  it('lets the switch open the program', () => {
    expect(startAfter(100_000)).toEqual([true, 'update-switch.running', 'update-switch.reopen']);
  });

  it('continues if there is no switch, if its mark is too old, and if it ends meanwhile', () => {
    expect(startAfter(null)).toEqual([false]);
    // After 400 seconds the mark no longer counts and is removed, while at 100 seconds it still
    // does.
    expect(startAfter(400_000)).toEqual([false]);
    expect(startAfter(100_000, { endsMeanwhile: true })).toEqual([false]);
    // On Linux the mark is neither obeyed nor removed.
    expect(startAfter(100_000, { platform: 'linux' })).toEqual([false, 'update-switch.running']);
  });
});

describe('an installer that runs as a separate process', () => {
  it('returns whether it started, and its exit code', async () => {
    const run = runInstallerApart(process.execPath, ['-e', 'process.exit(20)'], { lowPriority: true });
    expect([await run.started, await run.exited]).toEqual([true, 20]);
    // A missing file makes `spawn` report an `error` event, which has to settle both promises,
    // with 1 as the exit code.
    const missing = runInstallerApart(join(folder, 'missing.exe'), []);
    expect([await missing.started, await missing.exited]).toEqual([false, 1]);
    expect(warn.mock.calls[0]![0]).toBe('The Desktop Update installer did not start.');
  });
});
