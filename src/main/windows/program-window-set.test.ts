/*
 * Drives the whole set of program windows against a hand-made shell, so that crashes, drawn pages,
 * button presses and process ends happen exactly when a test calls for them. `setUp` builds a
 * fresh shell and set for each test, so no state passes between tests. A test opens windows
 * through the set, fires events on the returned hand windows, and then reads what the shell or the
 * pages recorded. Since those records keep their order, many checks compare whole lists, which
 * also proves that nothing extra was sent or opened.
 */
import { describe, expect, it, test } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createOpenOutside } from '../open-outside';
import { createHandShell, type HandShellOptions, type HandWindow } from '../testing/hand-shell';
import { createProgramWindowSet } from './program-window-set';

function setUp(options?: HandShellOptions) {
  const shell = createHandShell(options);
  const set = createProgramWindowSet({
    shell,
    icon: () => shell.program.pictureOf('icon'),
    openOutside: createOpenOutside(shell.program.openOutside),
    timers: createHandTimers(),
  });
  // The set returns the general window type. The cast gives tests the methods that fire events,
  // such as `readyToShow` and `pressed`, and works because the hand shell made the window.
  const open = (from?: HandWindow) => set.openAWindow(from) as HandWindow;
  // Returns the values sent to a page, oldest first. Channels are matched by their ending, so a
  // new channel that ends the same way would mix into the results.
  const sentOn = (window: HandWindow, channel: string) =>
    window.page.sent.filter((sent) => sent.channel.endsWith(channel)).map((sent) => sent.value);
  return { shell, set, open, sentOn };
}

describe('opening a window', () => {
  it('loads the start address, and appears maximized when its page was drawn', () => {
    const window = setUp().open();
    expect(window.page.address).toBe('app://velmora/ai-agent');
    expect(window.options).toMatchObject({
      frame: 'none',
      bounds: { width: 1280, height: 800 },
      title: 'Velmora',
    });
    expect(window.isVisible()).toBe(false);
    window.readyToShow();
    expect({ isVisible: window.isVisible(), isMaximized: window.isMaximized() }).toEqual({
      isVisible: true,
      isMaximized: true,
    });
    // The first drawn event removes both of its listeners. A second one must therefore leave a
    // window alone that the person has made smaller.
    window.restore();
    window.readyToShow();
    expect(window.isMaximized()).toBe(false);
    expect(window.titled('看板')).toBe(false);
  });

  it('appears when its page has loaded, if the system never reports that it was drawn', () => {
    const { set, open } = setUp({ platform: 'linux' });
    const window = open();
    window.page.loaded();
    expect({ isVisible: window.isVisible(), isMaximized: window.isMaximized() }).toEqual({
      isVisible: true,
      isMaximized: true,
    });
    // Here the page loads again while the window is minimized. If the loaded listener were still
    // attached, the window would be maximized again; `bringToFront` must only undo the minimizing.
    window.restore();
    window.minimize();
    window.page.loaded();
    set.bringToFront(window);
    expect({ isMinimized: window.isMinimized(), isMaximized: window.isMaximized() }).toEqual({
      isMinimized: false,
      isMaximized: false,
    });
  });

  // The new window is moved by 32 in both directions and then kept inside the screen's area. In
  // the second case, 1000 + 32 = 1032 is cut to 1020, because 1020 + 900 reaches the right edge at
  // 1920, and 352 is cut to 340 for the same reason. In the third case, the window is wider than
  // the area, so x falls back to the left edge at 0, while y still moves from 0 to 32.
  it.each([
    ['with free space around it', { x: 100, y: 100, width: 900, height: 700 }, { x: 132, y: 132 }],
    ['near the far corner', { x: 1000, y: 320, width: 900, height: 700 }, { x: 1020, y: 340 }],
    ['wider than the screen', { x: 10, y: 0, width: 2400, height: 700 }, { x: 0, y: 32 }],
  ])('is placed slightly below and to the right of a window %s', (_, from, place) => {
    const { open } = setUp();
    const first = open();
    first.setBounds(from);
    expect(open(first).options.bounds).toEqual({ ...from, ...place });
  });

  it('ignores that the window from which it was opened has closed meanwhile', () => {
    const { open } = setUp();
    const first = open();
    first.destroy();
    // Bounds without x and y leave the position to the system, as for a window that was opened
    // from no other.
    expect(open(first).options.bounds).toEqual({ width: 1280, height: 800 });
  });
});

describe('the window used last', () => {
  it('is reported to every page when it changes, and only then', () => {
    const { set, open, sentOn } = setUp();
    const [first, second] = [open(), open()];
    expect(set.programWindows.lastUsed()).toBe(second);
    // The second window is already the last used, so this press must send nothing. The lists below
    // would otherwise contain a repeated value.
    second.pressed();
    first.pressed();
    expect(sentOn(first, 'last-used-changed')).toEqual([true, false, true]);
    expect(sentOn(second, 'last-used-changed')).toEqual([true, false]);
    first.destroy();
    expect(set.programWindows.lastUsed()).toBe(second);
    expect(sentOn(second, 'last-used-changed')).toEqual([true, false, true]);
  });

  it('comes to the front, even from the taskbar, and a new window opens if there is none', () => {
    const { shell, set, open } = setUp({ platform: 'darwin' });
    // With no window open, `lastUsed` returns undefined, and `bringToFront` accepts that and opens
    // a window.
    set.bringToFront(set.programWindows.lastUsed());
    expect(shell.openWindows).toHaveLength(1);
    const window = open();
    window.readyToShow();
    window.minimize();
    set.bringToFront(window);
    expect([window.isMinimized(), window.isVisible()]).toEqual([false, true]);
    expect(shell.calls).toContain('become active');
  });
});

test('a window alerts to new messages until one that was used later watches for them', () => {
  const { set, open, sentOn } = setUp();
  const { alertingWindow } = set;
  const first = open();
  // No page watches yet, so the choice falls back to the window used last. A window can therefore
  // be current before its page has begun to watch.
  expect(alertingWindow.current()).toBe(first);
  alertingWindow.watches(first);

  const second = open();
  expect(alertingWindow.current()).toBe(first);
  second.destroy();
  // A single true shows that opening and closing the second window, which never watched, did not
  // interrupt the first one with a false.
  expect(sentOn(first, 'alerting-changed')).toEqual([true]);

  const third = open();
  alertingWindow.watches(third);
  expect([first, third].map((window) => sentOn(window, 'alerting-changed').at(-1))).toEqual([false, true]);
  // A crash and a new document both end the watching, so the first window takes over until the
  // third page calls `watches` again.
  third.page.crash();
  expect(alertingWindow.current()).toBe(first);
  alertingWindow.watches(third);
  third.page.newDocument();
  expect(alertingWindow.current()).toBe(first);
  alertingWindow.watches(third);
  first.pressed();
  expect(alertingWindow.current()).toBe(first);
  // The window that closes need not be the one that was used last.
  open();
  // At this point the newest window is the last used, but it does not watch. The choice goes to
  // the third, the most recently used of the windows that do.
  first.destroy();
  expect(alertingWindow.current()).toBe(third);
});

describe('closing', () => {
  it('the other windows does not ask their pages', async () => {
    const { shell, set, open } = setUp();
    const [first, second, third] = [open(), open(), open()];
    second.page.unsaved = true;
    const done = set.programWindows.closeOthers(first);
    // A call during a running close returns the same promise, and its own window is not spared:
    // the third closes although it was passed here. Once the promise has settled, a new call
    // starts a new close.
    expect(set.programWindows.closeOthers(third)).toBe(done);
    await done;
    expect(shell.openWindows).toEqual([first]);
    open();
    await set.programWindows.closeOthers(first);
    expect(shell.openWindows).toEqual([first]);
  });

  it('all windows is followed by a step such as a restart, but not if one page stays open', () => {
    const { shell, set, open } = setUp();
    const steps: string[] = [];
    const { closeWindowsThen } = set.windowCloseThen;
    // With nothing to close, the step runs synchronously, before `closeWindowsThen` returns.
    closeWindowsThen(() => steps.push('none open'));
    expect(steps).toEqual(['none open']);

    const [first, second] = [open(), open()];
    second.page.unsaved = true;
    // The answer is queued first, because the question is answered while the windows are closing.
    // 1 is the index of the button that stays, and 0 the one that leaves.
    shell.presses.push(1);
    closeWindowsThen(() => steps.push('restart'));
    expect(shell.askedBoxes[0]).toMatchObject({ message: '要離開嗎？', cancelId: 1, defaultId: 1 });
    expect([first.isDestroyed(), second.isDestroyed()]).toEqual([true, false]);
    shell.presses.push(0);
    second.close();
    // The refusal dropped the restart for good. Closing the last window later must not run it, and
    // the next call runs only its own step.
    expect(steps).toEqual(['none open']);

    open();
    open();
    closeWindowsThen(() => steps.push('quit'));
    expect(steps).toEqual(['none open', 'quit']);
  });
});

describe('a page of the program', () => {
  it.each([
    ['win32', ['blur', 'focus']],
    ['darwin', []],
  ])('on %s can be typed in again after the question about unsaved changes', (platform, expected) => {
    const { shell, open } = setUp({ platform });
    const window = open();
    const calls: string[] = [];
    // The window's own methods are replaced, so that the list shows their order as well as whether
    // they were called.
    Object.assign(window, { blur: () => calls.push('blur'), focus: () => calls.push('focus') });
    window.page.unsaved = true;
    shell.presses.push(1);
    window.close();
    expect(calls).toEqual(expected);
  });

  it("opens the program's own addresses in another window, and shows no page of another origin", () => {
    const { shell, set, open } = setUp();
    const { page } = open();
    // `follow` returns true if the page may go there itself. An own address stays in the same
    // window, whereas `wantWindow` opens it in another.
    expect(page.follow('app://velmora/board')).toBe(true);
    const others = [
      'https://example.test/a',
      'mailto:a@example.test?subject=%E4%BD%A0%E5%A5%BD&attach=/home/lin/secret.txt',
      "mailto:o'brien@example.test%27,attachment=/a&attach=/b?subject=Hi,attachment=/c&cc=b@example.test',attachment=/d",
      'app://other/',
      'data:text/html,x',
      'file:///x',
    ];
    for (const address of others) expect(page.follow(address)).toBe(false);
    page.wantWindow('http://example.test/b');
    page.wantWindow('javascript:alert(1)');
    page.wantWindow('app://velmora/document');
    // Only web and mail addresses reach the system; the others are blocked and dropped. Mail
    // addresses are rewritten: the `attach` field disappears, an `&` among the recipients becomes
    // `%26` so that it starts no field, and a comma in the subject becomes `%2C`. The apostrophe
    // in `o'brien` stays, but one directly before a comma is removed.
    expect(shell.openedOutside).toEqual([
      'https://example.test/a',
      'mailto:a@example.test?subject=%E4%BD%A0%E5%A5%BD',
      "mailto:o'brien@example.test,attachment=/a%26attach=/b?subject=Hi%2Cattachment=/c&cc=b@example.test,attachment=/d",
      'http://example.test/b',
    ]);
    const addresses = set.programWindows.all().map((window) => (window as HandWindow).page.address);
    expect(addresses).toEqual(['app://velmora/board', 'app://velmora/document']);
  });

  it('is loaded again after its process has ended, unless it crashes while loading', () => {
    const { page } = setUp().open();
    page.loaded();
    page.crash();
    expect(page.address).toBe('app://velmora/ai-agent');
    // The page has not reported that it loaded since the first crash, so this one counts as a
    // crash while loading. The empty address means that no new load was started.
    page.crash();
    expect(page.address).toBe('');
  });

  it('that crashed before it was drawn is loaded and shown when the program is started again', () => {
    const { set, open } = setUp();
    const window = open();
    window.page.crash();
    expect([window.page.address, window.isVisible()]).toEqual(['', false]);
    // The window never reported that it was drawn, so `bringToFront` has to show it as well as
    // load its page.
    set.bringToFront(set.programWindows.lastUsed());
    expect([window.page.address, window.isVisible()]).toEqual(['app://velmora/ai-agent', true]);
  });

  it('gets all keys except those of the program', () => {
    const developed = setUp({ packaged: false });
    const { page } = developed.open();
    // `key` returns true if the page gets the key, and false if the program took it.
    expect(page.key({ key: 'a' })).toBe(true);
    expect(page.key({ key: '+', control: true })).toBe(false);
    expect(page.zoomLevel()).toBe(0.5);
    expect(page.key({ key: 'I', control: true, shift: true })).toBe(false);
    expect(developed.shell.calls).toEqual(['developer tools']);
    // The same keys go to the page in a packaged program, where the developer tools have no
    // shortcut.
    expect(setUp().open().page.key({ key: 'I', control: true, shift: true })).toBe(true);
  });
});

describe('the zoom', () => {
  it('is the same for all windows, and moves the macOS buttons in each', () => {
    const { set, open, sentOn } = setUp({ platform: 'darwin' });
    const [first, second] = [open(), open()];
    const { zoomIn, resetZoom, toggleFullScreen } = set.pageView(first);
    for (let step = 0; step < 3; step++) zoomIn();
    expect(second.page.zoomLevel()).toBe(1.5);
    expect(second.buttonsPosition!.y).toBeGreaterThan(second.options.buttonsPosition!.y);
    // Without a limit, 50 more half steps would lead from 1.5 to 26.5. The level stops at 8.5,
    // which is a factor of about 4.7, as each level multiplies the size by 1.2.
    for (let step = 0; step < 50; step++) zoomIn();
    expect(second.page.zoomFactor()).toBeLessThan(5);
    resetZoom();
    expect(second.buttonsPosition).toEqual(second.options.buttonsPosition);
    toggleFullScreen();
    // `zoom` is the factor and not the level, so level 0 is reported as 1.
    expect(sentOn(first, 'window-view:changed').at(-1)).toEqual({ zoom: 1, fullScreen: true });
  });

  it('is not reported to pages on other systems', () => {
    const { set, open, sentOn } = setUp({ platform: 'win32' });
    const window = open();
    window.page.loaded();
    set.pageView(window).zoomIn();
    set.pageView(window).toggleFullScreen();
    expect(sentOn(window, 'window-view:changed')).toEqual([]);
  });
});

describe('the count of unread messages', () => {
  const image = 'data:image/png;base64,AA==';

  it('is shown on every taskbar button on Windows, even for windows that open later', () => {
    const { set, open } = setUp({ platform: 'win32' });
    const first = open();
    expect(first.overlays).toEqual([]);
    set.taskbar.show({ count: 150, label: '99+', image });
    // The words use the label, not the count, so 150 is read out as 99+.
    expect(first.overlays.at(-1)).toEqual({ picture: { isEmpty: false }, words: '99+ 則未讀訊息' });
    for (const bad of [
      { count: -1 },
      { count: 2.5 },
      { count: 1, label: 1 },
      { count: 1, image: 'data:image/jpeg;' },
      null,
    ]) {
      // Invalid input is ignored as a whole. It neither adds an overlay nor clears the one that is
      // shown.
      set.taskbar.show(bad);
    }
    expect(first.overlays).toHaveLength(1);
    expect(open().overlays).toEqual(first.overlays);
    // A valid count without an image removes the overlay and its words, even though the count is
    // not 0.
    set.taskbar.show({ count: 3, label: '3' });
    expect(first.overlays.at(-1)).toEqual({ picture: null, words: '' });
  });

  it.each([
    ['darwin', ['dock badge "3"', 'dock badge ""']],
    ['linux', ['badge 3', 'badge 0']],
  ])('belongs to the program on %s', (platform, calls) => {
    // macOS shows the label and Linux the number, so a null label has to become an empty text to
    // clear the badge. The window opened in between adds no call, because the badge is set once
    // for the program and not per window.
    const { shell, set, open } = setUp({ platform });
    set.taskbar.show({ count: 3, label: '3', image });
    open();
    set.taskbar.show({ count: 0, label: null, image: null });
    expect(shell.calls).toEqual(calls);
  });
});
