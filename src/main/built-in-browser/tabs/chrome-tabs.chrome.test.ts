/*
 * Tests the tabs of conversations against a real Chromium. The tests share one browser, while each
 * gets a new agent with its own conversation, and the tabs are closed after each test. Chrome
 * reports many changes by events, after it has responded to the command, so such states are polled
 * instead of read once.
 */
import { existsSync } from 'node:fs';
import { once } from 'node:events';
import { afterAll, afterEach, beforeAll, beforeEach, onTestFinished, expect, test } from 'vitest';
import { chromiumPath } from '../../../../scripts/chromium-path.mjs';
import { type BrowserUnderTest, startBrowserUnderTest, type TestAgent } from '../testing/browser-under-test';
import { windowOf } from '../chrome/chrome-windows';

let browser: BrowserUnderTest;
let agent: TestAgent;
beforeAll(async () => void (browser = await startBrowserUnderTest({ chromium: chromiumPath()! })));
beforeEach(() => void (agent = browser.newAgent()));
afterEach(() => browser.closeEveryTab());
afterAll(() => browser.remove());

/**
 * Takes the first page with this address, so it can't tell two tabs with the same address apart.
 */
const targetOf = async (url: string, from = browser) =>
  (await from.pagesInChrome()).find((page) => page.url === url)!.targetId;

const windowsOf = (ofAgent: TestAgent, from = browser) =>
  Promise.all(
    ofAgent.state().tabs.map(async ({ url }) => windowOf(await from.connect(), await targetOf(url, from))),
  );

// Chromium opens a tab in the window that was active last. Without a screen, that is always the newest one, so this test
// opens all tabs of one conversation before those of the other.
test('each conversation has its own window', async () => {
  const other = browser.newAgent();
  for (const who of [agent, agent, other, other]) await who.opens('');
  const [own, others] = [new Set(await windowsOf(agent)), new Set(await windowsOf(other))];
  // Each conversation has two tabs but one distinct window, and together they have two, so no
  // window is shared.
  expect([own.size, others.size, new Set([...own, ...others]).size]).toEqual([1, 1, 2]);
  expect(browser.builtInBrowser.conversations()).toEqual([agent.conversationId, other.conversationId]);
});

test("on macOS, where no window is activated, a tab still never stays in another conversation's window", async () => {
  // The platform `darwin` turns off activation when an agent opens a tab, but `focus` still
  // activates.
  const mac = await startBrowserUnderTest({ chromium: chromiumPath()!, platform: 'darwin' });
  onTestFinished(() => mac.remove());
  const [one, other] = [mac.newAgent(), mac.newAgent()];
  await one.opens('');
  await other.opens('');
  // Makes the other conversation's window the last active one, so that Chrome puts the next tab of
  // `one` there.
  await mac.builtInBrowser.focus(other.conversationId);
  await one.opens('');

  // The misplaced tab was closed and opened again in a new window, so `one` may have two windows
  // here. What counts is that neither is the window of `other`.
  const [own, others] = [await windowsOf(one, mac), await windowsOf(other, mac)];
  expect([own.length, others.length]).toEqual([2, 1]);
  expect(own).not.toContain(others[0]);
  // Two tabs and one tab make three pages, so the misplaced one is gone from Chrome as well.
  await expect.poll(() => mac.pagesInChrome()).toHaveLength(3);
});

test("a tab that the person opens joins its window's conversation, and leaves when they close it", async () => {
  const tab = await agent.opens('');
  const chrome = await browser.connect();
  const url = browser.serve('<title>我的</title>');
  // Sent directly to Chrome, the command bypasses `openInTurn`. The target is therefore not in
  // `claimed`, and the watch handles it like a tab of the person.
  const { targetId } = await chrome.send<{ targetId: string }>('Target.createTarget', { url });
  const apart = await chrome.send('Target.createTarget', { url: browser.serve(''), newWindow: true });
  // The array must match in length, so the page in the separate window would fail this if it had
  // joined. The first tab stays active, since a tab found by its window is not made current.
  await expect.poll(agent.state).toMatchObject({ activeTabId: tab, tabs: [{ id: tab }, { url }] });

  await chrome.send('Target.closeTarget', { targetId });
  await expect.poll(agent.state).toMatchObject({ tabs: [{ id: tab }] });
  await chrome.send('Target.closeTarget', apart as object);
});

test('when a tab is closed, the previous one becomes active, and Chrome keeps running without any tab', async () => {
  const [first, second, third] = [await agent.opens(''), await agent.opens(''), await agent.opens('')];
  const activeAfterClosing = async (tab: string) => {
    await agent.does('close_tab', { tab });
    return agent.state().activeTabId;
  };
  await agent.does('switch_tab', { tab: second });
  // With first, second and third in order, second has place 1, so place 0 follows: first. Closing
  // first, at place 0, can't go further back, so the new place 0 follows: third.
  expect(await activeAfterClosing(second)).toBe(first);
  expect(await activeAfterClosing(first)).toBe(third);
  expect(await activeAfterClosing(third)).toBeNull();
  expect(browser.builtInBrowser.conversations()).toEqual([]);

  await expect.poll(() => browser.pagesInChrome()).toEqual([]);
  await agent.opens('');
  // This count needs the test to run before the one that kills Chrome, which adds a process.
  expect(browser.processes).toHaveLength(1);
});

test('the person opens a window and a website, and brings a minimized tab to the front', async () => {
  const { focus, openWebsite } = browser.builtInBrowser;
  await focus(agent.conversationId);
  expect(agent.state().tabs).toMatchObject([{ url: expect.stringMatching(/^chrome:\/\/new/) }]);
  expect(await openWebsite(agent.conversationId, 'chrome://settings')).toEqual({
    ok: false,
    reason: 'not_web',
  });
  const url = browser.serve('<title>登入</title>');
  expect(await openWebsite(agent.conversationId, url)).toEqual({ ok: true });
  await expect.poll(() => agent.state().tabs[1]).toMatchObject({ url, title: '登入' });

  const chrome = await browser.connect();
  const windowId = await windowOf(chrome, await targetOf(url));
  const bounds = () => chrome.send('Browser.getWindowBounds', { windowId });
  await chrome.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
  // Without this wait, the last check could see the state `normal` from before the window was
  // minimized.
  await expect.poll(bounds).toMatchObject({ bounds: { windowState: 'minimized' } });
  const firstTab = agent.state().tabs[0]!.id;
  // Eight characters are enough, because `focus` compares the beginning of the id. If none
  // matched, it would use the active tab.
  await focus(agent.conversationId, firstTab.slice(0, 8));
  expect(agent.state().activeTabId).toBe(firstTab);
  await expect.poll(bounds).toMatchObject({ bounds: { windowState: 'normal' } });
});

test('a Chrome that was killed loses its tabs, and the next request starts a new one', async () => {
  const tab = await agent.opens('');
  const started = browser.processes.length;
  browser.processes.at(-1)!.kill('SIGKILL');
  await expect.poll(agent.state).toMatchObject({ tabs: [], activeTabId: null });
  expect(await agent.ask('read_text', { tab })).toMatchObject({ reason: 'no_tab' });

  // Both requests arrive while no Chrome is running, and must share the one process that is
  // started.
  const tabs = await Promise.all([agent.opens('一'), browser.newAgent().opens('二')]);
  expect(await agent.reads(tabs[0])).toBe('一');
  expect(browser.processes).toHaveLength(started + 1);
  expect(await browser.pagesInChrome()).toHaveLength(2);
});

test('cookies are kept after a quit, which waits for Chrome, and are deleted with the profile', async () => {
  // The page shows the cookie it finds before it sets its own, so each visit shows what an earlier
  // one left. `max-age` is needed because a cookie without a lifetime ends with the browser
  // session.
  const url = browser.serve(`<body><script>
    document.body.append(document.cookie || 'none'); document.cookie = 'who=lin; max-age=600';
  </script>`);
  const cookie = async () => agent.reads((await agent.does('open', { url })).tab);
  expect(await cookie()).toBe('none');

  // Listens before the quit, so that the exit can't be missed.
  const exited = once(browser.processes.at(-1)!, 'exit');
  browser.shell.program.quit();
  expect(browser.shell.calls).not.toContain('ended');
  await exited;
  await expect.poll(() => browser.shell.calls).toContain('ended');
  expect(await cookie()).toBe('who=lin');

  // A quit while Chrome is still closing waits until the folder is deleted.
  browser.shell.calls.length = 0;
  // Not awaited yet, so that both quits fall into the deletion. The second one must not cut the
  // wait short either.
  const cleared = browser.builtInBrowser.clearProfile();
  browser.shell.program.quit();
  browser.shell.program.quit();
  expect(browser.shell.calls).not.toContain('ended');
  await expect.poll(() => browser.shell.calls).toContain('ended');
  expect(existsSync(browser.profileFolder)).toBe(false);
  await cleared;
  expect(await cookie()).toBe('none');
});
