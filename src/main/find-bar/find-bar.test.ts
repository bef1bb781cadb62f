/*
 * Tests the Find Bar through a real program window set on a hand-driven shell and timers, so that
 * page loads, key presses and the passing of time happen only when a test asks for them. The
 * helpers bring a window to a known state; the tests then load the bar's page, open the bar and
 * read back what the window, its page and the bar's page have recorded.
 */
import { describe, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { createHandShell, type HandShellOptions, type HandWindow } from '../testing/hand-shell';
import { createProgramWindowSet } from '../windows/program-window-set';
import { PREPARE_AFTER_MS } from './find-bar';

/**
 * Leaves the bar unprepared. The window's page has loaded, which starts the countdown of
 * PREPARE_AFTER_MS.
 */
function openWindow(options?: HandShellOptions) {
  const shell = createHandShell(options);
  const timers = createHandTimers();
  const set = createProgramWindowSet({
    shell,
    openOutside: () => {},
    icon: () => shell.program.pictureOf('icon'),
    timers,
  });
  const window = set.openAWindow() as HandWindow;
  const findBar = set.programWindows.findBarOf(window)!;
  window.page.loaded();
  return { shell, set, timers, window, findBar };
}

/**
 * Creates the bar's view at once but leaves its page loading, so a test must call
 * `view.page.loaded()` before the bar can be shown.
 */
function setUp(options?: HandShellOptions) {
  const { shell, set, timers, window, findBar } = openWindow(options);
  findBar.prepare();
  const view = shell.views[0]!;
  const sentToBar = (channel: string) =>
    view.page.sent.filter((sent) => sent.channel.endsWith(channel)).map((sent) => sent.value);
  return { shell, set, timers, window, findBar, view, sentToBar };
}

describe('the Find Bar', () => {
  it('never shows a page of another origin', () => {
    expect(setUp().view.page.follow('https://example.test/')).toBe(false);
  });

  it('is created some time after the start, or at once when it is requested earlier', async () => {
    const left = openWindow();
    await left.timers.pass(PREPARE_AFTER_MS - 1);
    expect(left.shell.views).toHaveLength(0);
    await left.timers.pass(1);
    expect(left.shell.views).toHaveLength(1);

    const asked = openWindow();
    // Opening creates the view early. When the countdown ends, `prepare` finds the existing bar
    // and returns, so there is still one view.
    asked.findBar.open();
    asked.shell.views[0]!.page.loaded();
    await asked.timers.pass(PREPARE_AFTER_MS);
    expect({ views: asked.shell.views.length, laid: asked.window.laid.length }).toEqual({
      views: 1,
      laid: 1,
    });
  });

  it('appears when its page has loaded', () => {
    const { window, findBar, view, sentToBar } = setUp();
    expect(view.page.address).toBe('app://velmora/find-bar.html');
    expect(window.page.key({ key: 'f', control: true })).toBe(false);
    findBar.open();
    // Opening during the load is only remembered; the view is laid over the window when its page
    // has loaded.
    expect(window.laid).toEqual([]);
    view.page.loaded();
    expect(window.laid).toEqual([view]);
    expect(view.page.hasFocus).toBe(true);
    expect(sentToBar('opened')).toHaveLength(1);
    expect(view.page.key({ key: 'f', control: true })).toBe(false);
    findBar.open();
    // Three messages: one when the bar was shown, one for Ctrl+F pressed inside it, one for
    // opening it again. The view is not laid a second time.
    expect([sentToBar('opened').length, window.laid.length]).toEqual([3, 1]);
  });

  it('starts a new search for another text, and steps through the matches of the same one', () => {
    const { window, findBar, view, sentToBar } = setUp();
    // Ignored, because the bar is not shown yet; it is missing from the finds below.
    findBar.search('專案', 'next');
    view.page.loaded();
    findBar.open();
    findBar.search('專', 'next');
    findBar.search('專案', 'next');
    findBar.search('專案', 'previous');
    expect(window.page.finds).toEqual([
      { text: '專', forward: true, fresh: true },
      { text: '專案', forward: true, fresh: true },
      { text: '專案', forward: false, fresh: false },
    ]);
    // An interim count is not passed on to the bar, only the final one.
    window.page.found({ final: false, active: 1, matches: 1 });
    window.page.found({ final: true, active: 2, matches: 3 });
    expect(sentToBar('result')).toEqual([{ active: 2, matches: 3 }]);
  });

  it('searches the new screen after a navigation, once it is drawn', async () => {
    const { timers, window, findBar, view } = setUp();
    view.page.loaded();
    findBar.open();
    findBar.search('專案', 'next');
    // Two navigations in quick succession lead to a single new search, and not before some time
    // has passed. It is fresh although the text is the same.
    window.page.movedInside();
    window.page.movedInside();
    expect(window.page.finds).toHaveLength(1);
    await timers.pass(1000);
    expect(window.page.finds.slice(1)).toEqual([{ text: '專案', forward: true, fresh: true }]);
    // Closing the bar cancels the search that this navigation would have caused, so the count
    // stays at 2.
    window.page.movedInside();
    findBar.close();
    await timers.pass(1000);
    expect(window.page.finds).toHaveLength(2);
  });

  it('closes when the document changes, returns the focus, and forgets its text', () => {
    const { shell, window, findBar, view } = setUp();
    view.page.loaded();
    findBar.open();
    findBar.search('專案', 'next');
    window.page.newDocument();
    expect([window.laid.length, window.page.hasFocus, shell.calls]).toEqual([0, true, ['stop find']]);
    findBar.open();
    findBar.search('專案', 'next');
    // Closing cleared the remembered text, so the same words start a fresh search instead of
    // stepping to the next match.
    expect(window.page.finds.at(-1)!.fresh).toBe(true);
    // An empty text ends the search but does not close the bar.
    findBar.search('', 'next');
    expect(shell.calls).toEqual(['stop find', 'stop find']);
  });

  it('lies at the top right and is scaled with the zoom', () => {
    const { set, window, findBar, view } = setUp();
    view.page.loaded();
    findBar.open();
    const { width } = window.contentBounds();
    const first = view.bounds!;
    expect(first.x + first.width).toBe(width);
    view.page.key({ key: '+', control: true });
    expect(view.bounds!.width).toBeGreaterThan(first.width);
    view.page.key({ key: '0', control: true });
    window.restore();
    window.resizedTo({ x: 0, y: 0, width: 900, height: 700 });
    // The zoom is back at its first value, so only x follows the new width: a bar 360 wide would
    // start at 900 - 360 = 540.
    expect(view.bounds).toEqual({ ...first, x: 900 - first.width });
    expect(set.programWindows.windowOf(view.page)).toBe(window);
  });

  it('closes with its window', () => {
    const { set, window, findBar, view } = setUp();
    view.page.loaded();
    findBar.open();
    window.destroy();
    expect(view.page.isDestroyed()).toBe(true);
    expect(set.programWindows.windowOf(view.page)).toBeUndefined();
    // Neither call may throw after the window is gone: `prepare` makes no new view for a destroyed
    // window, and `close` finds no bar.
    findBar.open();
    findBar.close();
  });

  it('does not react to the full-screen key of macOS', () => {
    const { window, view, sentToBar } = setUp({ platform: 'darwin' });
    view.page.loaded();
    // On macOS the find key needs Cmd without Ctrl, so this press switches to full screen and
    // sends the bar nothing.
    expect(window.page.key({ key: 'f', control: true, meta: true })).toBe(false);
    expect([window.isFullScreen(), sentToBar('opened')]).toEqual([true, []]);
    window.page.key({ key: 'f', meta: true });
    expect(sentToBar('opened')).toHaveLength(1);
  });
});
