/*
 * Starts the whole main process on a simulated desktop and checks what it does with windows,
 * dialogs, files and requests from pages. A test gets a new shell, runs `startProgram` on it,
 * plays the person or the page through the shell's methods, and then reads what the shell
 * recorded. The temporary folder is shared by the tests and serves as the page folder and, except
 * where a test names another, as the user data folder. What one start writes there is therefore
 * found by the next, which some tests rely on and others must undo first.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { BRIDGE_CHANNELS } from '../shared/bridge-channels';
import { startProgram } from './start-program';
import { createHandShell, type HandShell, type HandShellOptions } from './testing/hand-shell';

let folder: string;
beforeAll(() => void (folder = mkdtempSync(join(tmpdir(), 'velmora-data-'))));
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * The options are spread last, so a test can replace the shared data folder. `startProgram`
 * settles once the first window is open, so `window` is set, except after a later start, which
 * opens none.
 */
async function start(options: HandShellOptions = {}) {
  const shell = createHandShell({ userDataFolder: folder, ...options });
  const started = await startProgram(shell, { siteAddress: 'https://site.test', pageFolder: folder });
  return { shell, started, window: shell.openWindows[0]! };
}

describe('the start', () => {
  // Uses macOS, where programs usually keep running without a window, to show that this one quits
  // there too.
  it('opens one window, and quits when the last one has closed', async () => {
    const { shell, window } = await start({ platform: 'darwin', packaged: false });
    expect(shell.calls[0]).toBe('declare app');
    expect(shell.openWindows).toHaveLength(1);
    await shell.ask(window.page, BRIDGE_CHANNELS.openProgramWindow);
    expect(shell.openWindows).toHaveLength(2);
    window.close();
    expect(shell.calls).not.toContain('quit');
    // A closed window leaves `openWindows`, so index 0 is now the second window. Its closing
    // empties the list, which makes the program call `quit`. Nothing objects, so the shell also
    // logs "ended".
    shell.openWindows[0]!.close();
    expect(shell.calls.slice(-2)).toEqual(['quit', 'ended']);
  });

  it('ends at once if the program is already running, and brings its window to the front', async () => {
    // `isLaterStart` makes `takeTheOneInstance` return false, so the start ends before it creates
    // any window.
    const later = await start({ isLaterStart: true });
    expect(later.started).toBe(false);
    expect(later.shell.calls).toContain('end now');
    expect(later.shell.openWindows).toEqual([]);

    const { shell, window } = await start();
    window.readyToShow();
    window.minimize();
    shell.laterStart();
    expect([window.isMinimized(), shell.openWindows.length]).toEqual([false, 1]);
  });

  it('opens only one window if the program is started again before the first window is open', async () => {
    // Does not use `start`, because the second launch must arrive before the first window is open.
    // `startProgram` runs up to its first wait and hands back a pending promise, and `laterStart`
    // falls into that gap.
    const shell = createHandShell({ userDataFolder: folder });
    const started = startProgram(shell, { siteAddress: 'https://site.test', pageFolder: folder });
    shell.laterStart();
    await started;
    expect(shell.openWindows).toHaveLength(1);
  });

  it('reports which download failed, and lists those that failed meanwhile in one dialog', async () => {
    const { shell } = await start();
    // One press for each expected dialog. The first names 報告.md; the two images fail while it is
    // open, so they share the second. A dialog without a queued press would throw.
    shell.presses.push(0, 0);
    for (const name of ['報告.md', '一.png', '二.png']) shell.downloadFailed(name);
    await expect
      .poll(() => shell.askedBoxes.map(({ message }) => message))
      .toEqual(['「報告.md」沒有下載完成', '2 個檔案沒有下載完成']);
  });

  it('cancels a sign-in whose page reloads, so that the browser does not report success', async () => {
    const { shell, window } = await start();
    const returnAddress = (await shell.ask(window.page, BRIDGE_CHANNELS.openReturnAddress)) as string;
    const signInPage = `https://site.test/oauth/authorize?redirect_uri=${encodeURIComponent(returnAddress)}`;
    // Not awaited yet, because the request stays pending until the sign-in ends. The new document
    // ends it here.
    const answer = shell.ask(window.page, BRIDGE_CHANNELS.openSignIn, signInPage);
    window.page.newDocument();
    expect(await answer).toEqual({ kind: 'cancelled' });
    // Nothing may answer at the return address after the cancellation, or a browser that arrives
    // late would still show a page there.
    await expect(fetch(`${returnAddress}?code=late`)).rejects.toThrow();
  });

  it('serves the pages with the policy', async () => {
    const { shell } = await start();
    const page = await shell.serve('app://velmora/ai-agent');
    expect(page.headers.get('content-security-policy')).toContain('https://site.test');
  });
});

describe('the offer to move to the Applications folder', () => {
  // A function, because `folder` is only set in `beforeAll`, after the body of `describe` has run.
  const marker = () => join(folder, 'move-to-applications.json');
  // `press` answers the offer. The 0 after it answers the report that follows a failed move, and
  // stays unused otherwise. The shell is returned instead of the result of the start, so that
  // tests can read its records.
  const startOnMac = (press: number, move: () => boolean = () => true) => {
    const shell = createHandShell({ platform: 'darwin', userDataFolder: folder });
    shell.presses.push(press, 0);
    Object.assign(shell.program.mac!, { moveToApplicationsFolder: move });
    return startProgram(shell, { siteAddress: 'https://site.test', pageFolder: folder }).then(() => shell);
  };
  // The tests share the folder, so an answer kept by one would suppress the offer in the next.
  // With `force`, a missing file is no error.
  beforeEach(() => rmSync(marker(), { force: true }));

  it('opens no window if the program was moved', async () => {
    expect((await startOnMac(0)).openWindows).toEqual([]);
  });

  it('is only made once if the person declines', async () => {
    // Button 1 declines. The second start below uses the same folder, finds the saved answer and
    // shows no dialog, although a press is queued.
    const first = await startOnMac(1);
    expect({ askedBoxes: first.askedBoxes.length, openWindows: first.openWindows.length }).toEqual({
      askedBoxes: 1,
      openWindows: 1,
    });
    expect(readFileSync(marker(), 'utf8')).toBe('{"declined":true}');
    expect((await startOnMac(1)).askedBoxes).toEqual([]);
  });

  it('reports a failed move and opens the window', async () => {
    const shell = await startOnMac(0, () => {
      throw new Error('The disk is read-only.');
    });
    // Box 0 is the offer and box 1 the report of the failure.
    expect(shell.askedBoxes[1]!.detail).toContain('The disk is read-only.');
    expect(shell.openWindows).toHaveLength(1);
  });

  it('is made again if the answer could not be saved', async () => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    // The data folder lies below a regular file, so it cannot be created and saving the answer
    // must fail. The start still has to go on and open its window.
    const file = join(folder, 'a-file');
    writeFileSync(file, '');
    const shell = createHandShell({ platform: 'darwin', userDataFolder: join(file, 'data') });
    shell.presses.push(1);
    await startProgram(shell, { siteAddress: 'https://site.test', pageFolder: folder });
    expect(warn.mock.calls[0]![0]).toBe('The answer 不要移動 was not kept.');
    expect(shell.openWindows).toHaveLength(1);
    warn.mockRestore();
  });
});

describe('the bridge', () => {
  // Asks as the first window's page. If `frame` is left out, the shell fills in an address of the
  // program's own pages.
  const ask = (shell: HandShell, channel: keyof typeof BRIDGE_CHANNELS, value?: unknown, frame?: string) =>
    shell.ask(shell.openWindows[0]!.page, BRIDGE_CHANNELS[channel], value, frame);

  // The site itself is refused too, and so is another host under the `app` scheme.
  it.each(['https://site.test/', 'data:text/html,x', 'app://other/', 'about:blank', ''])(
    'does not respond to a frame at "%s"',
    async (frame) => {
      const { shell } = await start();
      await expect(ask(shell, 'readTokens', undefined, frame)).rejects.toThrow(
        "Only the program's own pages use the bridge.",
      );
    },
  );

  it('does not respond to a page that belongs to no Program Window', async () => {
    const { shell, window } = await start();
    // The view's request carries the default frame address, which passes the check of the frame.
    // It is refused because its page is not the page of a Program Window.
    const view = shell.windows.makeView(window, { bridgeScript: 'index' });
    await expect(shell.ask(view.page, BRIDGE_CHANNELS.closeWindow)).rejects.toThrow(
      "The bridge answers a Program Window's page here.",
    );
  });

  it('stores the sign-in in the vault', async () => {
    const { shell } = await start();
    await ask(shell, 'writeTokens', 'text');
    expect(await ask(shell, 'readTokens')).toBe('text');
    await ask(shell, 'clearTokens');
    expect(await ask(shell, 'readTokens')).toBeNull();
    // Signing out also deletes the cached responses of the site, and does so last.
    expect(shell.calls.at(-1)).toBe('forget the web');
    await expect(ask(shell, 'writeTokens', { text: 'x' })).rejects.toThrow(TypeError);
  });

  it('controls the window of the page that asks', async () => {
    const { shell, window } = await start();
    await ask(shell, 'toggleMaximizeWindow');
    expect(await ask(shell, 'isWindowMaximized')).toBe(true);
    expect(window.page.sent.at(-1)).toEqual({ channel: BRIDGE_CHANNELS.maximizedChanged, value: true });
    await ask(shell, 'openProgramWindow');
    // The new window is now the last used one, while `ask` still speaks for the first.
    expect(await ask(shell, 'isLastUsedWindow')).toBe(false);
    await ask(shell, 'closeOtherWindows');
    expect(shell.openWindows).toEqual([window]);
    expect(await ask(shell, 'isLastUsedWindow')).toBe(true);
  });

  it('only saves files from web addresses', async () => {
    const { shell, window } = await start();
    await ask(shell, 'saveFile', { address: 'https://site.test/f/1', name: 'a.pdf' });
    // Characters that could change the folder or are not allowed in file names become "_", so the
    // path stays one name.
    await ask(shell, 'saveFile', { address: 'https://site.test/f/2', name: '../../會議 10:30.pdf' });
    // U+202E reverses the direction of the text after it, so this program would be shown as if its
    // name ended in "pdf".
    await ask(shell, 'saveFile', { address: 'https://site.test/f/3', name: '帳單\u202Efdp.exe' });
    await ask(shell, 'saveFile', { address: 'https://site.test/f/4', name: '..' });
    // The name has 250 characters of 3 bytes each in UTF-8. What is kept is 78 characters, 234
    // bytes, plus 4 for ".pdf", so 238 bytes. The cut falls before the extension, which survives.
    await ask(shell, 'saveFile', { address: 'https://site.test/f/5', name: `${'會議'.repeat(125)}.pdf` });
    expect(window.page.downloads).toEqual([
      { address: 'https://site.test/f/1', name: 'a.pdf' },
      { address: 'https://site.test/f/2', name: '.._.._會議 10_30.pdf' },
      { address: 'https://site.test/f/3', name: '帳單_fdp.exe' },
      { address: 'https://site.test/f/4', name: '_' },
      { address: 'https://site.test/f/5', name: `${'會議'.repeat(39)}.pdf` },
    ]);
    await expect(ask(shell, 'saveFile', { address: 'file:///etc/passwd', name: 'a' })).rejects.toThrow(
      TypeError,
    );
    await expect(ask(shell, 'saveFile', { address: 'https://site.test/f/1' })).rejects.toThrow(TypeError);
  });

  // A valid button. The cases below spoil one thing at a time, so each shows that its own check
  // works. 1e300 is a finite number and must be refused nevertheless.
  const box = { x: 1, y: 2, width: 3, height: 4 };
  it.each<[string, unknown]>([
    ['an unknown menu', { kind: 'tools', bar: { buttons: {}, actions: [] } }],
    [
      'a button without its height',
      { kind: 'file', bar: { buttons: { file: { ...box, height: undefined } }, actions: [] } },
    ],
    ...[NaN, Infinity, 1e300, -1e300].map((x): [string, unknown] => [
      `a button at ${x}`,
      { kind: 'file', bar: { buttons: { file: { ...box, x } }, actions: [] } },
    ]),
    ['a button of an unknown menu', { kind: 'file', bar: { buttons: { tools: box }, actions: [] } }],
    ['an unknown item', { kind: 'file', bar: { buttons: { file: box }, actions: ['quit'] } }],
    ['nothing', undefined],
  ])('opens no menu for %s', async (_, value) => {
    const { shell } = await start();
    await expect(ask(shell, 'openTitleBarMenu', value)).rejects.toThrow(
      'The bridge takes a menu and the Title Bar here.',
    );
  });

  it("shows the File Menu's items that a page offers, including the new window", async () => {
    const { shell } = await start();
    const actions = ['newWindow', 'newAiConversation', 'signOut'];
    // Not awaited yet, because the request only settles when the menu closes. The menu is already
    // open when `ask` returns its promise, so the next line can use it.
    const closed = ask(shell, 'openTitleBarMenu', { kind: 'file', bar: { buttons: { file: box }, actions } });
    shell.popped.menu!.close('新增視窗');
    await closed;
    expect(shell.openWindows).toHaveLength(2);
    await ask(shell, 'reportPageActions', actions);
    await expect(ask(shell, 'reportPageActions', ['quit'])).rejects.toThrow(TypeError);
  });

  it('applies the theme of the page, and ignores an invalid one', async () => {
    const { shell } = await start();
    await ask(shell, 'followPageTheme', 'dark');
    // An unknown theme is ignored without an error, unlike the invalid values of other channels.
    await ask(shell, 'followPageTheme', 'loud');
    expect(shell.calls.filter((call) => call.startsWith('theme'))).toEqual(['theme dark']);
  });

  it('accepts the requests that a page sends at every sign-in and sign-out', async () => {
    const { shell } = await start();
    // Nothing was started that these requests could stop or clear, and they must still succeed.
    for (const channel of [
      'stopAllBackgroundCommands',
      'stopAllScreenRecordings',
      'builtInBrowserClearProfile',
    ] as const) {
      await ask(shell, channel);
    }
    // The start got no `selfUpdater`, so there is never an update to report.
    expect(await ask(shell, 'readyUpdate')).toBeNull();
  });
});
