import { type ChildProcess, spawn } from 'node:child_process';
import { readFile, rm } from 'node:fs/promises';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { DEVTOOLS_STDIO } from '../../devtools-pipe';
import { isRoot, NOBODY, prepareProfileFolder } from './profile-folder';
import { createProtocol, type Protocol } from './protocol';

export interface BrowserSettings {
  /** The path of the installed Chromium. */
  executable: string;
  /** The folder for the browser's data. It is created if necessary. */
  profileFolder: string;
  /** Without a screen, the browser draws into memory, as if on a display of this size. */
  screen: 'real' | { width: number; height: number };
  /** The value for Chromium's switch `--host-resolver-rules`. */
  hostRules: string;
  /** Allows other programs on this computer to control the browser. For tests and developers. */
  openToDebuggers: boolean;
  /** Additional command-line switches for Chromium. */
  moreSwitches: readonly string[];
}

export interface Browser {
  readonly protocol: Protocol;
  readonly version: string;
  /** Opens a window that has only a title bar, without an address bar or tabs. */
  openAppWindow(address: string): Promise<void>;
  /** Returns the address at which debuggers can connect to the browser. */
  debuggingAddress(): Promise<string>;
  close(): Promise<void>;
}

const DEBUGGING_PORT_FILE = 'DevToolsActivePort';

export async function startBrowser(settings: BrowserSettings): Promise<Browser> {
  const { executable, profileFolder } = settings;
  await prepareProfileFolder(profileFolder);
  // A file from an earlier start would give debuggers the wrong port.
  await rm(join(profileFolder, DEBUGGING_PORT_FILE), { force: true });
  const asUser = {
    cwd: '/',
    env: { ...process.env, HOME: profileFolder },
    ...(isRoot() ? { uid: NOBODY, gid: NOBODY } : {}),
  };
  const start = async (startsLeft: number) => {
    const child = spawn(executable, switchesOf(settings), {
      ...asUser,
      stdio: [...DEVTOOLS_STDIO],
    });
    const exited = exitOf(child);
    const protocol = createProtocol(child.stdio[3] as Writable, child.stdio[4] as Readable);
    try {
      const { product } = await protocol.browser.send<{ product: string }>('Browser.getVersion');
      return { child, exited, protocol, product };
    } catch {
      await exited;
      // Chromium itself crashes at about one in a hundred starts, so it is started again.
      if (child.signalCode && startsLeft > 0) return start(startsLeft - 1);
      throw new Error(`${executable} ended at its start`);
    }
  };
  const { child, exited, protocol, product } = await start(2);

  return {
    protocol,
    version: product.split('/')[1] ?? '',
    openAppWindow: (address) =>
      exitOf(
        spawn(executable, [`--user-data-dir=${profileFolder}`, `--app=${address}`], {
          ...asUser,
          stdio: 'ignore',
        }),
      ),
    async debuggingAddress() {
      const file = join(profileFolder, DEBUGGING_PORT_FILE);
      for (let tries = 0; tries < 100 && !existsSync(file); tries += 1) await wait(50);
      const [port, path] = (await readFile(file, 'utf8')).split('\n');
      return `ws://127.0.0.1:${port}${path}`;
    },
    async close() {
      protocol.browser.send('Browser.close').catch(() => undefined);
      const stuck = setTimeout(() => child.kill('SIGKILL'), 5000);
      await exited;
      clearTimeout(stuck);
    },
  };
}

/** The program's pages may record without asking. Without a screen, they record a generated picture and sound. */
const RECORDING = {
  screen: ['--auto-select-desktop-capture-source=Entire screen'],
  memory: ['--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream=display-media-type=monitor'],
};

/** Without a screen, Chromium reports no mouse, and pages would not show what appears on hover. */
const WITH_A_MOUSE =
  '--blink-settings=primaryHoverType=2,availableHoverTypes=2,primaryPointerType=4,availablePointerTypes=4';

/** What Chromium would start for pages that nobody may ever see. */
export const NEEDLESS_FEATURES = [
  // Hidden pages for the address bar, which would load at the same time as the first page.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  // Processes for pages that may never open.
  'SpareRendererForSitePerProcess',
];

const DISABLED_FEATURES = [
  ...NEEDLESS_FEATURES,
  // Going back must not restore a page without its bridge script.
  'BackForwardCache',
  'Translate',
  // Closing the last window must not delete the session's cookies.
  'DestroyProfileOnBrowserClose',
  // Scripts that are fetched in the background would be compiled again at every start.
  'BackgroundResourceFetch',
];

function switchesOf({ profileFolder, screen, hostRules, openToDebuggers, moreSwitches }: BrowserSettings) {
  return [
    '--remote-debugging-pipe',
    ...(openToDebuggers ? ['--remote-debugging-port=0'] : []),
    `--user-data-dir=${profileFolder}`,
    '--no-startup-window',
    ...(screen === 'real'
      ? []
      : ['--headless=new', `--screen-info={${screen.width}x${screen.height}}`, WITH_A_MOUSE]),
    `--host-resolver-rules=${hostRules}`,
    `--disable-features=${DISABLED_FEATURES.join()}`,
    '--disable-backgrounding-occluded-windows',
    '--accept-lang=zh-TW,en',
    '--password-store=basic',
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-sync',
    '--disable-component-update',
    '--disable-background-networking',
    // A container may have very little shared memory in `/dev/shm`.
    '--disable-dev-shm-usage',
    ...RECORDING[screen === 'real' ? 'screen' : 'memory'],
    ...moreSwitches,
  ];
}

function exitOf(child: ChildProcess): Promise<void> {
  return new Promise((resolve, reject) => {
    child.once('error', reject);
    child.once('exit', () => resolve());
  });
}

function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
