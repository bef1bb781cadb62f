/*
 * Tests the runner against a stub browser with a single tab, so no Chrome is started. `ask` sends
 * a request and returns its pending answer together with the function that lets its check pass,
 * which allows a test to change the tab between the arrival of a request and its execution. The
 * "signed" text is plain JSON of id, kind and arguments, and the stub check parses it back.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import type { SignedRequest } from '@velmora/core/platform/signed-request';
import { systemTimers } from '@velmora/core/time/timers';
import { createAgentDownloads } from '../agent-downloads/agent-downloads';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { ChromeBrowser } from '../chrome-browser';
import { browserKinds } from './browser-kinds';
import { createBrowserRunner } from './browser-runner';

/** A runner with one tab. Its requests wait until their check is passed. */
function runnerWith({ url = 'about:blank', title = '', secret = '', siteHost = '' }) {
  // Shared and mutable: the stub page reads `tab.url` at each call, so setting it works like a
  // navigation. `tabsOf` hands out copies, so an answer already given keeps its old values.
  const tab = { id: 'tab', url, title };
  const page = {
    url: () => tab.url,
    downloadKey: 'tab',
    driver: { heldSecrets: { all: () => [secret] }, setFocused: async () => {} },
    holdups: { dialog: () => null },
  } as unknown as BrowserTabPage;
  const tabs = { pageOf: () => page, pagesOf: () => [page], tabsOf: () => [{ ...tab }] };
  const checks: (() => void)[] = [];
  const runner = createBrowserRunner({
    browser: tabs as unknown as ChromeBrowser,
    kinds: browserKinds,
    async check(signed) {
      await new Promise<void>((resolve) => checks.push(resolve));
      const [id = '', kind, args] = JSON.parse(signed) as string[];
      const request = {
        id,
        kind,
        arguments: args,
        conversation_id: 'chat',
        computer_key: '',
        expires_at: '',
      };
      return { ok: true, msLeft: 60_000, request };
    },
    downloads: createAgentDownloads(),
    onAgentOpened() {},
    siteHosts: new Set([siteHost]),
    timers: systemTimers,
    platform: 'linux',
  });
  const asker = { isDestroyed: () => false, onNavigationStarted() {}, onProcessGone() {}, onDestroyed() {} };
  return {
    tab,
    ask(kind: string, args = {}) {
      const signed = JSON.stringify([randomUUID(), kind, { tab: 'tab', ...args }]) as SignedRequest;
      const answer = runner.carryOut(signed, asker as never);
      // Takes the latest resolver, so it relies on `carryOut` having called the check before it
      // returns.
      const passCheck = checks.at(-1)!;
      return { passCheck, answer };
    },
  };
}

// Both requests arrive when no answer has been given, so both carry 0 for `answersBefore`. The
// first refusal names the new website as answer 1. For the second request 1 <= 0 is false, so it
// is refused too, although the website has been named by then.
test('reads that the site requested before it knew the new website of the tab do not read that website', async () => {
  const { tab, ask } = runnerWith({});
  const reads = [ask('read_text'), ask('read_text')];
  tab.url = 'https://bank.test/';
  for (const { passCheck, answer } of reads) {
    passCheck();
    expect(await answer).toMatchObject({ outcome: 'refused', reason: 'site_changed' });
  }
});

// Half a surrogate pair is no valid text, so the title is expected with U+FFFD in its place. The
// unknown kind shows that a refusal lists the tabs as well.
test('the site can read the answer if the title and a password end in half an emoji', async () => {
  const { passCheck, answer } = runnerWith({ title: '字\uD83D', secret: 'abcd\uD83D' }).ask('later kind');
  passCheck();
  const tabs = [{ id: 'tab', url: 'about:blank', title: '字\uFFFD' }];
  expect(await answer).toEqual({ outcome: 'refused', reason: 'kind_not_carried', result: { tabs } });
});

// `site` repeats the dot, so the request gets past the comparison with the tab's website and fails
// at the test for the site's own host.
test("the agent clicks nothing on Velmora's own website, even if a dot follows its host name", async () => {
  const { ask } = runnerWith({ url: 'https://site.test.:8080/', siteHost: 'site.test:8080' });
  const { passCheck, answer } = ask('click', { site: 'site.test.:8080', ref: 'e1' });
  passCheck();
  const message: unknown = expect.stringContaining("Velmora's own website");
  expect(await answer).toMatchObject({ outcome: 'failed', result: { message } });
});

test('the code of a sign-in to Velmora is not told, although the person has approved a page of this computer', async () => {
  const website = '127.0.0.1:3000';
  const { tab, ask } = runnerWith({ url: `http://${website}/preview?page=2`, title: '預覽' });
  // Compares the listed tabs alone, because the outcome of the click on the stub page does not
  // matter here.
  const tabTold = async () => {
    const { passCheck, answer } = ask('click', { site: website, ref: 'e1' });
    passCheck();
    return (await answer)?.result?.tabs;
  };
  expect(await tabTold()).toEqual([{ id: 'tab', url: `http://${website}/preview?page=2`, title: '預覽' }]);
  tab.url = `http://${website}/oauthredirect?code=opens-the-account`;
  expect(await tabTold()).toEqual([{ id: 'tab', url: `http://${website}/`, title: '' }]);
});
