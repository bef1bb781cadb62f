import type { ChildProcess, StdioOptions } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';
import type { Timers } from '@velmora/core/time/timers';
import { withinTime } from '@velmora/core/time/within-time';
import { DEVTOOLS_STDIO } from '../../devtools-pipe';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import { type CdpConnection, createCdpConnection } from './cdp-connection';
import type { FindChrome } from './find-chrome';
import type { TargetInfo } from './target-info';

export interface ChromeProcess {
  /**
   * Returns the connection to the Chrome that runs in this profile folder, and starts it if necessary. Returns null
   * if none is installed.
   */
  connect(profileFolder: string): Promise<CdpConnection | null>;
  /** Settles once Chrome has closed or its process was ended. */
  close(): Promise<void>;
  /** Still true while Chrome is closing. */
  isRunning(): boolean;
}

export type SpawnChrome = (
  program: string,
  switches: string[],
  options: { stdio: StdioOptions },
) => ChildProcess;

export interface ChromeProcessParts {
  readonly findChrome: FindChrome;
  readonly spawn: SpawnChrome;
  readonly timers: Pick<Timers, 'after'>;
  readonly closeWaitMs?: number;
}

/** How long Chrome gets to close by itself before its process is ended. A busy computer takes more than five seconds. */
export const CLOSE_WAIT_MS = 10_000;
const MOST_START_MS = 60_000;

const SWITCHES = [
  '--remote-debugging-pipe',
  // Without this switch, Chrome opens a window of its own, and ends as soon as its last window is closed.
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  // A page that comes back from this cache is no new document, and the input gate would not know of it.
  '--disable-back-forward-cache',
  // The agent works in windows that lie behind the person's own.
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
];

interface RunningChrome {
  readonly profileFolder: string;
  readonly child: ChildProcess;
  readonly connection: CdpConnection;
  /** Settles when the process exits or fails to start. */
  readonly exit: Promise<void>;
}

export function createChromeProcess(parts: ChromeProcessParts): ChromeProcess {
  const { findChrome, spawn, timers, closeWaitMs = CLOSE_WAIT_MS } = parts;
  const inTurn = createOneAfterAnother();
  let running: RunningChrome | null = null;
  let processes = 0;
  /**
   * A Chrome that is still closing uses its folder, which can neither be deleted nor used by the next Chrome until
   * then.
   */
  let lastClose = Promise.resolve();

  async function start(profileFolder: string): Promise<CdpConnection | null> {
    const program = findChrome();
    if (program === null) return null;

    const child = spawn(program, [...SWITCHES, `--user-data-dir=${profileFolder}`], {
      stdio: [...DEVTOOLS_STDIO],
    });
    const exit = new Promise<void>((resolve) =>
      child.on('exit', () => resolve()).on('error', () => resolve()),
    );
    const [toChrome, fromChrome] = [child.stdio[3] as Writable, child.stdio[4] as Readable];
    const connection = createCdpConnection(toChrome, fromChrome);
    const chrome = { profileFolder, child, connection, exit };
    running = chrome;
    processes++;
    void exit.then(() => {
      processes--;
      if (running === chrome) running = null;
      // A helper process that outlives Chrome could keep the pipes open.
      toChrome.destroy();
      fromChrome.destroy();
    });

    try {
      // Everything that needs the browser waits for this, and a Chrome that hangs at its start never responds.
      await withinTime(() => closeLeftTabs(connection), MOST_START_MS, timers);
    } catch (error) {
      await close();
      throw error;
    }
    return connection;
  }

  function close(): Promise<void> {
    if (running) lastClose = end(running);
    running = null;
    return lastClose;
  }

  async function end({ connection, child, exit }: RunningChrome): Promise<void> {
    connection.send('Browser.close').catch(() => {});
    const cancels = [
      timers.after(closeWaitMs, () => child.kill()),
      // A Chrome that hangs ignores the first signal too, and the program could then never quit.
      timers.after(2 * closeWaitMs, () => child.kill('SIGKILL')),
    ];
    await exit;
    for (const cancel of cancels) cancel();
  }

  return {
    connect: (profileFolder) =>
      inTurn(async () => {
        if (running?.profileFolder === profileFolder && !running.connection.isClosed())
          return running.connection;
        await close();
        return start(profileFolder);
      }),
    close,
    isRunning: () => processes > 0,
  };
}

/** Tabs that Chrome restores from its last run belong to no conversation. */
async function closeLeftTabs(connection: CdpConnection): Promise<void> {
  const { targetInfos = [] } = await connection.send<{ targetInfos?: TargetInfo[] }>('Target.getTargets');
  for (const { type, targetId } of targetInfos) {
    if (type === 'page') await connection.send('Target.closeTarget', { targetId });
  }
}
