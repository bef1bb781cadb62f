import { chmod, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import { chromiumPath } from '../../../scripts/chromium-path.mjs';
import { buildPageScript } from '../testing/build-page-script';
import { makeStandIn, type TestedStandIn } from '../testing/start-stand-in';
import type { DesktopShell, FindResult, ShellPage, ShellWindow, WindowOptions } from './desktop-shell';

/**
 * Tests what every implementation of the desktop shell must do. The pages are small test pages that use the bridge
 * directly.
 */
const PAGES: Record<string, string> = {
  '/plain': '<p id="text">Velmora <b>Vel</b>mora</p><p>velmora</p><p hidden>Velmora</p><input id="box">',
  '/view': '<p>在上面</p><input id="words" autofocus><script>words.focus()</script>',
  '/worker.js': 'postMessage(self.origin)',
  '/shared.js': 'let n = 0; onconnect = ({ ports: [port] }) => port.postMessage((n += 1))',
  '/restless':
    '<script>const n = +location.search.slice(1); if (n < 40) setTimeout(() => location.assign(`/restless?${n + 1}`), 100)</script>',
  '/unsaved': '<script>onbeforeunload = (event) => event.preventDefault()</script>',
};

/**
 * The indirect `eval` runs in the global scope and in sloppy mode, so `seen = []` in one run
 * leaves a global that a later run can read. A promise is awaited, and an error comes back as its
 * text, for example "Error: 今天不行". If the bridge cannot send a value, the page tells its type
 * instead, so that `run` still gets an answer.
 */
const EVERY_PAGE = `<!doctype html><html lang="zh-Hant"><meta charset="utf-8"><title>頁面</title>
<script>wire.on('run', async ({ id, code }) => {
  const value = await (async () => (0, eval)(code))().catch(String);
  try { wire.tell('ran', { id, value }) } catch { wire.tell('ran', { id, value: typeof value }) }
});</script>`;

let standIn: TestedStandIn;
let shell: DesktopShell;
let pageScript: string;
const chromium = chromiumPath()!;
/**
 * Holds only POST requests and is not cleared between tests, so a test looks for its own entry and
 * does not compare the whole list.
 */
const requests: { url: string; method: string; body: string }[] = [];

beforeAll(async () => {
  pageScript = await buildPageScript('stand-in/plain-bridge.ts');
  standIn = await makeStandIn({ chromium, pageScript });
  ({ shell } = standIn);
  await begin(shell);
});

afterAll(() => standIn.remove());

// `splice(0)` empties the list while it hands out the windows. They are destroyed and not closed,
// because a page such as `/unsaved` would object. A window that its test has already destroyed
// gets a second `destroy()` here, which must do no harm.
afterEach(() => {
  for (const window of open.splice(0)) window.destroy();
});

async function begin({ program }: DesktopShell): Promise<void> {
  // The scheme must be declared before the program is ready and is served afterwards. The listener
  // for closed windows does nothing itself, but while it exists the program survives `afterEach`,
  // which closes the last window after a test.
  program.declareScheme('app');
  await program.whenReady();
  program.onAllWindowsClosed(() => undefined);
  program.serveScheme('app', async (request) => {
    // The query is not part of the lookup, so `/plain?2` and `/restless?7` get the same content as
    // the bare path.
    const { pathname } = new URL(request.url);
    // Recorded before the lookup: `/upload` is not in `PAGES`, so its sender gets a 404 although
    // the body has been read and kept.
    if (request.method === 'POST')
      requests.push({ url: request.url, method: 'POST', body: await request.text() });
    const content = PAGES[pathname];
    if (content === undefined) return new Response(null, { status: 404 });
    // A worker's script must arrive as it is. With the HTML of `EVERY_PAGE` in front, it would not
    // parse.
    const isScript = pathname.endsWith('.js');
    // The policy names neither `script-src` nor `default-src`. Either of them could block the
    // inline scripts and the `eval` on which `run` depends.
    return new Response(isScript ? content : EVERY_PAGE + content, {
      headers: {
        'content-type': isScript ? 'text/javascript' : 'text/html; charset=utf-8',
        'content-security-policy': "frame-src 'none'; frame-ancestors 'none'; img-src 'self'",
      },
    });
  });
}

const open: ShellWindow[] = [];

/**
 * The default of `on` is evaluated at each call, so it finds the shell that `beforeAll` has set.
 */
async function openWindow(
  path = '/plain',
  options: Partial<WindowOptions> = {},
  on = shell,
): Promise<ShellWindow> {
  const window = on.windows.make({
    title: '視窗',
    frame: 'none',
    page: { bridgeScript: 'index' },
    ...options,
  });
  if (on === shell) open.push(window);
  await window.page.load(`app://velmora${path}`);
  window.show();
  return window;
}

/**
 * Counts across all pages and shells, so that no two runs share an id.
 */
let lastRun = 0;

/** Runs code in a page, as its own scripts do. */
function run(page: ShellPage, code: string, on = shell): Promise<unknown> {
  const id = (lastRun += 1);
  return new Promise((resolve) => {
    // Subscribed before the code is sent, so the answer cannot be missed. The channel carries the
    // answers of every page of this shell, and the id picks out the right one when several runs
    // overlap. Nothing rejects this promise: if the page is left before it answers, it stays
    // pending until the test times out.
    const off = on.bridge.listen('ran', (value) => {
      const ran = value as { id: number; value: unknown };
      if (ran.id !== id) return;
      off();
      resolve(ran.value);
    });
    page.send('run', { id, code });
  });
}

describe('the bridge', () => {
  test('carries data unchanged in both directions', async () => {
    // `long` has 5 UTF-16 units × 30,000 = 150,000, or 270,000 bytes in UTF-8. `$kind` is ordinary
    // data and must come back as the string "date", next to a real `Date`. The comparison has to
    // be `toStrictEqual`, since `toEqual` would not notice if `missing` were dropped.
    const sent = {
      text: '您好 👋',
      // Long enough to be sent in several pieces.
      long: '書👋"\n'.repeat(30_000),
      none: null,
      missing: undefined,
      date: new Date(5),
      map: new Map([['a', new Set([1])]]),
      bytes: new Uint8Array([0, 255, 7]),
      numbers: [NaN, -Infinity, 1.5],
      $kind: 'date',
    };
    const heard: unknown[] = [];
    // Stays registered for the rest of the suite, because `answer` returns nothing that would undo
    // it.
    shell.bridge.answer('echo', (value) => {
      heard.push(value);
      return value;
    });
    const { page } = await openWindow();
    // This first message comes before the page listens to `keep`. The second one sets `kept`, and
    // since messages keep their order, it is there when the next run asks for it. The value
    // crosses the bridge four times: to the page, back with `ask`, to the page as the answer, and
    // back with `ran`.
    page.send('keep', sent);
    await run(page, `wire.on('keep', (value) => { globalThis.kept = value })`);
    page.send('keep', sent);
    expect(await run(page, `wire.ask('echo', kept)`)).toStrictEqual(sent);
    expect(heard).toStrictEqual([sent]);
  });

  test('tells a page why the main process refused, without internal details', async () => {
    shell.bridge.answer('refuse', async () => {
      throw new TypeError('今天不行');
    });
    const { page } = await openWindow();
    // The main process threw a `TypeError`, but the page sees a plain `Error`: only the message
    // crosses the bridge.
    expect(await run(page, `wire.ask('refuse')`)).toBe('Error: 今天不行');
    // A channel without an answer must reject, since a page would otherwise wait forever.
    expect(await run(page, `wire.ask('nobody').catch((error) => error instanceof Error)`)).toBe(true);
    for (const unsendable of ['() => 1', '{ later: Promise.resolve(1) }']) {
      expect(await run(page, `wire.ask('echo', ${unsendable})`), unsendable).toMatch(/Error/);
    }
  });

  test('knows the page that asks and the current address of its frame', async () => {
    const senders: [ShellPage, string][] = [];
    shell.bridge.answer('who', (_value, { page, frameAddress }) => void senders.push([page, frameAddress]));
    const [first, second] = await Promise.all([openWindow(), openWindow('/plain?2')]);
    // `pushState` changes the address without loading anything, so an address remembered from the
    // last load would be wrong here.
    await run(first.page, `history.pushState(null, '', '/board/1#row'), wire.ask('who')`);
    await run(second.page, `wire.ask('who')`);
    expect(senders).toEqual([
      [first.page, 'app://velmora/board/1#row'],
      [second.page, 'app://velmora/plain?2'],
    ]);
    // `toEqual` would accept a look-alike. Pages are compared and used as keys, so it must be the
    // same object.
    expect(senders[0]![0]).toBe(first.page);
  });

  test('keeps the order of messages, and a page cannot change the bridge', async () => {
    const heard: unknown[] = [];
    const off = shell.bridge.listen('count', (value) => heard.push(value));
    const { page } = await openWindow();
    await run(page, `for (let n = 0; n < 50; n += 1) wire.tell('count', n)`);
    // No polling is needed: `ran` is sent after the 50 counts on the same bridge, so all of them
    // have arrived once `run` resolves.
    expect(heard).toEqual(Array.from({ length: 50 }, (_, n) => n));
    off();
    // In sloppy mode, a refused assignment or `delete` gives no error, so the expression goes on
    // to its last part. If `wire` had really been deleted, that part would throw and the run would
    // return the text of the error.
    expect(await run(page, `wire.tell = 1, delete globalThis.wire, typeof wire.tell`)).toBe('function');
  });
});

describe('the program’s scheme', () => {
  test('gives its pages one secure origin with workers, storage, uploads and a microphone', async () => {
    const [{ page }, other] = await Promise.all([openWindow(), openWindow()]);
    // An opaque origin reads as the string "null", which would rule out shared storage and
    // workers.
    expect(await run(page, `isSecureContext && location.origin !== 'null'`)).toBe(true);
    expect(
      await run(
        page,
        `new Promise((done) => { new Worker('/worker.js').onmessage = ({ data }) => done(data === origin) })`,
      ),
    ).toBe(true);
    // The worker counts its connections. The array awaits its runs from left to right, so 1 and
    // then 2 shows that both windows reached the same worker. Two separate workers would give 1
    // and 1.
    const shared = `new Promise((done) => { new SharedWorker('/shared.js').port.onmessage = (event) => done(event.data) })`;
    expect([await run(page, shared), await run(other.page, shared)]).toEqual([1, 2]);
    await run(page, `localStorage.setItem('a', '1')`);
    expect(await run(other.page, `localStorage.getItem('a')`)).toBe('1');
    const microphone = `navigator.mediaDevices.getUserMedia({ audio: true }).then((stream) => stream.active)`;
    expect(await run(page, microphone)).toBe(true);
    expect(await run(page, `fetch('/nothing.js').then((answer) => answer.status)`)).toBe(404);
    await run(page, `fetch('/upload?x=1', { method: 'POST', body: '很多' })`);
    expect(requests).toContainEqual({ url: 'app://velmora/upload?x=1', method: 'POST', body: '很多' });
  });

  test('reads files with the type of their extension, and fails for a missing one', async () => {
    // The content is not valid WebAssembly, so the type can only come from the extension.
    const path = join(standIn.userDataFolder, 'part.wasm');
    await writeFile(path, 'bytes');
    const response = await shell.program.readAsResponse(path);
    expect(response.headers.get('content-type')).toBe('application/wasm');
    expect(await response.text()).toBe('bytes');
    await expect(shell.program.readAsResponse(`${path}.no`)).rejects.toThrow();
  });
});

describe('a window', () => {
  test('keeps its restored bounds while it is maximized or in full screen', async () => {
    const bounds = { x: 40, y: 30, width: 900, height: 700 };
    const window = await openWindow('/plain', { bounds });
    const heard: string[] = [];
    window.onMaximized(() => heard.push('maximized'));
    window.onRestored(() => heard.push('restored'));
    window.onFullScreenChanged((on) => heard.push(`full screen ${on}`));
    // Without a frame, the page fills the window, so its inner size is the window's size. It is
    // polled because a new size reaches the page with a delay.
    const inner = () => run(window.page, '[innerWidth, innerHeight]');

    await expect.poll(inner).toEqual([900, 700]);
    window.maximize();
    // A maximized window leaves room for taskbars and fills the `workArea`, while full screen
    // covers the whole `size`.
    const { workArea, size } = shell.screens.primaryDisplay();
    await expect.poll(inner).toEqual([workArea.width, workArea.height]);
    expect([window.isMaximized(), window.restoredBounds()]).toEqual([true, bounds]);
    window.restore();
    await expect.poll(inner).toEqual([900, 700]);
    window.setFullScreen(true);
    await expect.poll(inner).toEqual([size.width, size.height]);
    window.setFullScreen(false);
    // The whole list is compared, so going in and out of full screen must not also report
    // "maximized" or "restored".
    await expect
      .poll(() => heard)
      .toEqual(['maximized', 'restored', 'full screen true', 'full screen false']);
  });

  test('that closes makes the one behind it the front window', async () => {
    // Opened one after the other and not with `Promise.all`, so that the second is surely in
    // front.
    const [first, second] = [await openWindow(), await openWindow()];
    const focused: string[] = [];
    first.onFocused(() => focused.push('first'));
    second.onFocused(() => focused.push('second'));
    // The second call changes nothing and must not be reported. Then `show()` brings the other
    // window to the front, and destroying that one gives the focus back: first, second, first.
    first.focus();
    first.focus();
    second.show();
    second.destroy();
    await expect.poll(() => focused).toEqual(['first', 'second', 'first']);
  });

  test('asks a page with unsaved changes before it closes, but not before it is destroyed', async () => {
    const window = await openWindow('/unsaved');
    const closed = vi.fn();
    window.onClosed(closed);
    // Used up one by one: the first `close()` takes `false` and the page stays, the second takes
    // `true` and it goes. The empty list at the end shows that the page was asked exactly once for
    // each.
    const answers = [false, true];
    window.page.answerUnloadObjections(() => answers.shift()!);
    window.close();
    await expect.poll(() => answers).toEqual([true]);
    expect(await run(window.page, '1 + 1')).toBe(2);
    window.close();
    await expect.poll(() => closed.mock.calls.length).toBe(1);
    expect([window.isDestroyed(), window.page.isDestroyed(), answers]).toEqual([true, true, []]);

    const other = await openWindow('/unsaved');
    const asked = vi.fn(() => false);
    other.page.answerUnloadObjections(asked);
    other.destroy();
    expect(other.isDestroyed()).toBe(true);
    // Subscribed after `destroy()` has returned, and still called: `isDestroyed()` changes at
    // once, but the closed event follows later.
    await new Promise<void>((resolve) => void other.onClosed(resolve));
    expect(asked).not.toHaveBeenCalled();
  });

  test('gets its title from its page unless that is prevented', async () => {
    const window = await openWindow();
    const titles: string[] = [];
    window.onPageTitle((title, prevent) => {
      titles.push(title);
      prevent();
    });
    await run(window.page, `document.title = '新的'`);
    // Only looks for the new title, because the one from the page's own `<title>` may be reported
    // as well.
    await expect.poll(() => titles).toContain('新的');
  });
});

describe('a page', () => {
  test('does not get the keys that the main process takes', async () => {
    const window = await openWindow();
    const keys: string[] = [];
    window.page.onKey(({ key, control, shift }, prevent) => {
      keys.push(`${control ? 'Ctrl+' : ''}${shift ? 'Shift+' : ''}${key}`);
      if (key === 'f') prevent();
    });
    await run(window.page, `seen = [], onkeydown = (event) => seen.push(event.key)`);
    await standIn.controls.press(window, { key: 'f', control: true });
    await standIn.controls.press(window, { key: 'F11', shift: true });
    // Modifiers arrive as flags of the key, so Ctrl and Shift have no entries of their own. The
    // listener hears both keys, but the page only the one that was not prevented.
    expect(keys).toEqual(['Ctrl+f', 'Shift+F11']);
    expect(await run(window.page, 'seen')).toEqual(['F11']);
  });

  test('cannot open another address or a window if the main process forbids it', async () => {
    const { page } = await openWindow();
    const asked: string[] = [];
    page.onLeaving((address, prevent) => {
      asked.push(`leave ${address}`);
      if (!address.startsWith('app:')) prevent();
    });
    page.onNewWindowAsked((address) => asked.push(`open ${address}`));
    // Registered after this test's own window was made, so any call means that the page got a
    // window.
    const made = vi.fn();
    const off = shell.windows.onMade(made);
    await run(page, `location.href = 'https://example.com/a'`);
    await run(page, `location.href = 'mailto:a@example.com'`);
    // The closing `null` gives the run a plain value to send back, whatever `open` returns.
    await run(
      page,
      `open('https://example.com/b'), open('mailto:b@example.com', '_blank', 'noopener'), open('/plain'), null`,
    );
    // A click with Ctrl asks for a new tab, so this must be reported as a new window and not as
    // leaving the page.
    await run(
      page,
      `beside = document.createElement('a'), beside.href = '/beside',
       beside.dispatchEvent(new MouseEvent('click', { ctrlKey: true }))`,
    );
    // Subscribed before the navigation starts, so that a quick load is not missed. The next `run`
    // needs the new document, because the old one's listener goes away with it.
    const moved = new Promise<void>((resolve) => void page.onLoaded(resolve));
    await run(page, `location.href = '/view'`);
    await moved;
    expect(await run(page, 'location.pathname')).toBe('/view');
    expect(asked).toEqual([
      'leave https://example.com/a',
      'leave mailto:a@example.com',
      'open https://example.com/b',
      'open mailto:b@example.com',
      'open app://velmora/plain',
      'open app://velmora/beside',
      'leave app://velmora/view',
    ]);
    expect(made).not.toHaveBeenCalled();
    off();
  });

  test('reports its navigations, and fails to load a missing file', async () => {
    const { page } = await openWindow();
    const heard: string[] = [];
    page.onNavigationStarted(({ sameDocument }) => heard.push(sameDocument ? 'inside' : 'to another'));
    page.onMovedInside(() => heard.push('moved'));
    page.onNewDocument(() => heard.push('new document'));
    page.onLoaded(() => heard.push('loaded'));
    await run(page, `history.pushState(null, '', '/elsewhere')`);
    // `/elsewhere` is not in `PAGES`, so the address is set back before the reload, which would
    // otherwise get a 404. The timeout lets the run answer before its document is replaced.
    await run(page, `history.replaceState(null, '', '/plain'), setTimeout(() => location.reload())`);
    await expect
      .poll(() => heard)
      .toEqual(['inside', 'moved', 'inside', 'moved', 'to another', 'new document', 'loaded']);
    await expect(page.load('https://nowhere.example/')).rejects.toThrow('nowhere.example');
  });

  test('can be loaded again after its process has ended', async () => {
    const window = await openWindow();
    const gone = new Promise<void>((resolve) => void window.page.onProcessGone(resolve));
    await standIn.controls.crash(window);
    await gone;
    // The end of the process does not end the page: the same object must accept another `load`,
    // after which the bridge works again in the new process.
    expect(window.page.isDestroyed()).toBe(false);
    await window.page.load('app://velmora/view');
    expect(await run(window.page, 'location.pathname')).toBe('/view');
  });

  test('finds text as its reader sees it', async () => {
    const { page } = await openWindow();
    const results: FindResult[] = [];
    page.onFindResult((result) => results.push(result));
    const found = async (text: string, forward: boolean, fresh: boolean) => {
      // Without this, the final result of the previous search would end the poll before the new
      // search has reported anything.
      results.length = 0;
      page.find(text, { forward, fresh });
      await expect.poll(() => results.at(-1)?.final).toBe(true);
      return [results.at(-1)!.active, results.at(-1)!.matches];
    };
    // Case does not matter. The first paragraph has two matches, one of them running across the
    // `<b>` tag, the second has one, and the hidden paragraph does not count: 3 in all.
    expect(await found('velmora', true, true)).toEqual([1, 3]);
    expect(await found('velmora', true, false)).toEqual([2, 3]);
    expect(await found('velmora', false, false)).toEqual([1, 3]);
    // Going back from the first match wraps around to the last: 2, 1, 3.
    expect(await found('velmora', false, false)).toEqual([3, 3]);
    expect(await found('沒有', true, true)).toEqual([0, 0]);
    page.stopFind();
  });

  test('shares its zoom with every window', async () => {
    const [first, second] = [await openWindow(), await openWindow()];
    const width = (await run(second.page, 'innerWidth')) as number;
    first.page.setZoomLevel(1);
    // Each level multiplies the scale by 1.2. The other window's page is asked, and it must know
    // the new level at once, while its layout follows later: a page 900 pixels wide would then
    // report 750.
    expect([second.page.zoomLevel(), second.page.zoomFactor()]).toEqual([1, 1.2]);
    await expect.poll(() => run(second.page, 'innerWidth')).toBe(Math.ceil(width / 1.2));
    // The level belongs to the origin, so without this the windows of later tests would open
    // zoomed.
    first.page.setZoomLevel(0);
    await expect.poll(() => run(second.page, 'innerWidth')).toBe(width);
  });
});

describe('a view over a window', () => {
  test('has its own page and bridge, takes and returns the focus, and is kept when the page below it reloads', async () => {
    const window = await openWindow();
    await run(window.page, `box.focus()`);
    const view = shell.windows.makeView(window, { bridgeScript: 'index' });
    await view.page.load('app://velmora/view');
    expect(await run(view.page, 'document.querySelector("p").textContent')).toBe('在上面');
    // The view is not shown yet, so it gets no focus, although it asks for it.
    await expect.poll(() => run(window.page, 'document.activeElement.id')).toBe('box');

    view.setBounds({ x: 500, y: 40, width: 300, height: 50 });
    window.lay(view);
    view.page.focus();
    await run(view.page, `words.focus()`);
    // The key is pressed in the window, and it reaches the view because the view's page has the
    // focus.
    await standIn.controls.press(window, { key: 'a' });
    expect(await run(view.page, `[document.querySelector('#words').value, innerWidth]`)).toEqual(['a', 300]);
    window.takeOff(view);
    window.page.focus();
    await expect.poll(() => run(window.page, 'document.activeElement.id')).toBe('box');

    // The view has a page of its own, so a new document below it must leave the view's document
    // alone.
    const loaded = new Promise<void>((resolve) => void window.page.onLoaded(resolve));
    await run(window.page, 'setTimeout(() => location.reload())');
    await loaded;
    expect(await run(view.page, 'location.pathname')).toBe('/view');
    view.page.close();
    expect(view.page.isDestroyed()).toBe(true);
  });
});

describe('menus', () => {
  test('open over a window and run the chosen item', async () => {
    const window = await openWindow();
    const chosen: string[] = [];
    const closed = vi.fn();
    const menu = shell.menus.build([
      { label: '新增', click: () => chosen.push('new') },
      { type: 'separator' },
      { label: '登出', enabled: false, click: () => chosen.push('out') },
    ]);
    menu.popUp(window, { x: 10, y: 30, onClosed: closed });
    // The controls show a separator as "-".
    expect(standIn.controls.menus.shown()).toEqual(['新增', '-', '登出']);
    // Choosing a disabled item must fail without closing the menu, since the next line still
    // chooses from it.
    expect(() => standIn.controls.menus.choose('登出')).toThrow();
    standIn.controls.menus.choose('新增');
    expect([chosen, closed.mock.calls.length]).toEqual([['new'], 1]);

    menu.popUp(window, { x: 10, y: 30, onClosed: closed });
    menu.close();
    // `onClosed` is called after a choice as well as after `close()`, but `close()` chooses
    // nothing.
    expect([chosen, closed.mock.calls.length]).toEqual([['new'], 2]);

    menu.popUp(window, { x: 10, y: 30, onClosed: closed });
    // The menu can only be clicked once the page has drawn it.
    const clicked = async () => {
      // The menu's corner is at (10, 30), so this point is 30 to the right and 15 down, on the
      // first item. A click that comes too early lands on the page and is simply repeated.
      await standIn.controls.click(window, { x: 40, y: 45 });
      return chosen;
    };
    await expect.poll(clicked).toEqual(['new', 'new']);
  });

  test('react to their keys if they belong to the application menu, and edit the focused page', async () => {
    const window = await openWindow();
    const chosen: string[] = [];
    shell.menus.setApplicationMenu(
      shell.menus.build([
        {
          label: '檔案',
          submenu: [
            { label: '新增視窗', accelerator: 'CmdOrCtrl+Shift+N', click: () => chosen.push('window') },
            {
              label: '放大',
              accelerator: 'CmdOrCtrl+Plus',
              registerAccelerator: false,
              // Must not run here: with `registerAccelerator: false` the key is only shown, so
              // pressing Ctrl and + leaves `chosen` at one entry.
              click: () => chosen.push('in'),
            },
            { label: '全選', role: 'selectAll' },
          ],
        },
      ]),
    );
    await standIn.controls.press(window, { key: 'N', control: true, shift: true });
    await standIn.controls.press(window, { key: '+', control: true });
    expect(chosen).toEqual(['window']);
    await run(
      window.page,
      `document.querySelector('#box').value = 'abc', document.querySelector('#box').focus()`,
    );
    // The item has a role and no `click`, so the selection can only come from the command acting
    // on the focused text box.
    standIn.controls.menus.choose('全選');
    await expect.poll(() => run(window.page, 'getSelection().toString()')).toBe('abc');
    // The application menu belongs to the whole shared shell, so its keys would still work in
    // later tests.
    shell.menus.setApplicationMenu(null);
  });
});

test('dialogs return what the person chooses', async () => {
  const { boxes } = standIn.controls;
  const options = {
    type: 'question' as const,
    message: '要離開嗎？',
    buttons: ['離開', '取消'],
    cancelId: 1,
  };
  const window = await openWindow();
  // The answers are taken in order. "離開" is button 0, and `null` stands for closing the dialog,
  // which returns `cancelId`, here 1.
  boxes.answerNext('離開');
  boxes.answerNext(null);
  expect([await shell.boxes.message(null, options), shell.boxes.messageInPlace(window, options)]).toEqual([
    0, 1,
  ]);
  boxes.answerNext('/tmp/案子');
  expect(await shell.boxes.pickFolder(window)).toBe('/tmp/案子');
  // A page's own `confirm` takes its answer from the same queue.
  boxes.answerNext('確定');
  expect(await run(window.page, `confirm('刪除？')`)).toBe(true);
  // The queue is empty now. A dialog that nobody expected rejects with its message, so a test
  // fails at once and does not hang.
  await expect(shell.boxes.message(window, options)).rejects.toThrow('要離開嗎？');
});

test('only secrets that were encrypted here can be decrypted', async () => {
  const { secrets } = shell;
  const sealed = await secrets.seal('密碼');
  expect(Buffer.from(sealed).includes('密碼')).toBe(false);
  expect(await secrets.unseal(sealed)).toBe('密碼');
  // Flips one bit of the byte at index 20. `unseal` must notice that and not return a different
  // text. The sealed bytes must be longer than 20, or this would change nothing.
  sealed[20]! ^= 1;
  await expect(secrets.unseal(sealed)).rejects.toThrow();
});

test('the live picture continues while its page goes from document to document', async () => {
  // The empty query counts as 0, and the page moves on every 100 ms until `?40`, so it goes
  // through 40 navigations in at least 4 seconds.
  await openWindow('/restless');
  const address = await standIn.controls.showLivePicture();
  const { pages } = (await (await fetch(`${address}pages`)).json()) as { pages: { id: string }[] };
  const picture = async () => (await fetch(`${address}picture/${pages[0]!.id}`)).status;
  // The status is ignored while documents change, since a single picture may fail then. What
  // matters is that the same id still gives a picture afterwards.
  for (let taken = 0; taken < 30; taken++) await picture();
  await expect.poll(picture).toBe(200);
});

test('files that a page has created are saved in the download folder, each under an unused name', async () => {
  const { page } = await openWindow();
  // Refuses every navigation, so the files are only saved if a download does not count as leaving
  // the page.
  page.onLeaving((_address, prevent) => prevent());
  const asked = standIn.controls.boxes.asked.length;
  await run(
    page,
    `for (const words of ['一', '二', '三']) Object.assign(document.createElement('a'), {
    href: URL.createObjectURL(new Blob([words])), download: '報告.txt' }).click()`,
  );
  const folder = join(standIn.userDataFolder, 'Downloads');
  // The folder may not exist before the first file is saved, which counts as no files yet.
  const names = () => readdir(folder).catch(() => []);
  const contents = async () =>
    Promise.all((await names()).map((name) => readFile(join(folder, name), 'utf8')));
  // Compared as sets, because it is not fixed which file is finished first or which of them gets
  // which number.
  await expect.poll(async () => new Set(await contents())).toEqual(new Set(['一', '二', '三']));
  expect(new Set(await names())).toEqual(new Set(['報告.txt', '報告 (1).txt', '報告 (2).txt']));
  expect(standIn.controls.boxes.asked).toHaveLength(asked);
});

test('the person is asked where to save a file if the download folder cannot hold it, and told if a download fails', async () => {
  const folder = join(standIn.userDataFolder, 'Downloads');
  // Puts a plain file where the folder should be, so nothing can be saved inside. `force` covers a
  // run in which no earlier test has made the folder.
  await rm(folder, { recursive: true, force: true });
  await writeFile(folder, 'no folder');
  const failed: string[] = [];
  onTestFinished(shell.program.onDownloadFailed((name) => failed.push(name)));
  const { page } = await openWindow();
  // The chosen path lies below that same plain file, so saving fails there too, and this is the
  // failure that must be reported.
  standIn.controls.boxes.answerNext(join(folder, '報告.txt'));
  await run(
    page,
    `Object.assign(document.createElement('a'), { href: URL.createObjectURL(new Blob(['一'])), download: '報告.txt' }).click()`,
  );
  await expect.poll(() => failed).toEqual(['報告.txt']);
  // Makes room for the folder again, so that later downloads can be saved.
  await rm(folder);
});

test('a browser that crashes at its start is started again', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'velmora-crash-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // `mkdtemp` gives access to the owner only. This lets another user reach the script as well.
  await chmod(folder, 0o755);
  const crashesAtFirst = join(folder, 'chromium');
  // The first start finds no `crashed` file, creates it and kills itself with a segmentation
  // fault. The next one finds it and becomes the real Chromium with the same arguments. This needs
  // a `$HOME` that is new to this test and stays the same for both starts.
  const script = `#!/bin/sh
[ -e "$HOME/crashed" ] || { : > "$HOME/crashed"; kill -SEGV $$; }
exec '${chromium}' "$@"`;
  await writeFile(crashesAtFirst, script, { mode: 0o755 });
  const own = await makeStandIn({ chromium: crashesAtFirst, pageScript });
  onTestFinished(() => own.remove());
  await own.shell.program.whenReady();
});

test('the program ends in a fixed order, and a listener or a page with unsaved changes can stop it', async () => {
  const own = await makeStandIn({ chromium, pageScript, answeredBy: 'person' });
  const { program, boxes } = own.shell;
  const heard: string[] = [];
  let holds = true;
  expect([program.takeTheOneInstance(), shell.program.takeTheOneInstance()]).toEqual([true, true]);
  program.onQuitAsked((prevent) => {
    heard.push('asked');
    if (holds) prevent();
  });
  program.onLastMoment(() => heard.push('last moment'));
  program.onEnded((code) => heard.push(`ended ${code}`));
  await begin(own.shell);
  const first = await openWindow('/plain', {}, own.shell);
  const unsaved = await openWindow('/unsaved', {}, own.shell);
  first.onClosed(() => heard.push('closed'));
  unsaved.page.answerUnloadObjections(() => {
    const options = {
      type: 'question' as const,
      message: '要離開嗎？',
      buttons: ['離開', '取消'],
      defaultId: 0,
    };
    // The page's objection needs its answer before this function returns, hence the blocking
    // dialog. Enter presses button 0. No `cancelId` is given, so Escape must still return
    // something other than 0.
    const leaves = boxes.messageInPlace(unsaved, options) === 0;
    heard.push(leaves ? 'leaves' : 'stays');
    return leaves;
  });
  program.quit();
  // The listener runs within `quit()`, and as it prevents the quitting, no window has been closed.
  expect(heard).toEqual(['asked']);
  holds = false;
  program.quit();
  // The dialog appears after the page has responded, so the key is pressed until it has an effect.
  const pressUntil = async (key: string, word: string) => {
    // Has no limit of its own; the time limit of the test ends it. A press may fail while the
    // window is going away, which is ignored.
    while (!heard.includes(word)) {
      await own.controls.press(unsaved, { key }).catch(() => undefined);
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  };
  await expect.poll(() => heard).toContain('closed');
  await pressUntil('Escape', 'stays');
  // The objection stops the quitting halfway: the first window is already gone and does not come
  // back, but the program keeps running.
  expect([first.isDestroyed(), unsaved.isDestroyed()]).toEqual([true, false]);
  program.quit();
  await pressUntil('Enter', 'leaves');
  expect(await own.ended).toBe(0);
  // Three calls of `quit()` give three "asked", and the last moment comes only after the last
  // window has gone.
  expect(heard).toEqual(['asked', 'asked', 'closed', 'stays', 'asked', 'leaves', 'last moment', 'ended 0']);
  await own.remove();
});
