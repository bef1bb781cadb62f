import { expect, test } from 'vitest';
import type { SignedRequest } from '@velmora/core/platform/signed-request';
import { systemTimers } from '@velmora/core/time/timers';
import { createAgentDownloads } from '../agent-downloads/agent-downloads';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { ChromeBrowser } from '../tabs/chrome-browser';
import { browserKinds } from './browser-kinds';
import { createBrowserRunner } from './browser-runner';

test('of several reads that were asked before the site knew where the tab went, none reads it', async () => {
  let url = 'about:blank';
  const page = {
    url: () => url,
    downloadKey: 'tab',
    driver: { heldSecrets: { all: () => [] } },
  } as unknown as BrowserTabPage;
  const tabs = { pageOf: () => page, pagesOf: () => [page], tabsOf: () => [{ id: 'tab', url }] };
  const checks: (() => void)[] = [];
  const runner = createBrowserRunner({
    browser: tabs as unknown as ChromeBrowser,
    kinds: browserKinds,
    async check(id) {
      await new Promise<void>((resolve) => checks.push(resolve));
      const request = { kind: 'read_text', arguments: { tab: 'tab' }, conversation_id: 'chat' };
      return { ok: true, msLeft: 60_000, request: { id, computer_key: '', expires_at: '', ...request } };
    },
    downloads: createAgentDownloads(),
    onAgentOpened() {},
    ownSites: new Set(),
    timers: systemTimers,
    platform: 'linux',
  });
  const asker = { isDestroyed: () => false, onNavigationStarted() {}, onProcessGone() {}, onDestroyed() {} };
  const reads = ['1', '2'].map((id) => runner.carryOut(id as SignedRequest, asker as never));
  url = 'https://bank.test/';
  for (const [at, read] of reads.entries()) {
    checks[at]!();
    expect(await read).toMatchObject({ outcome: 'refused', reason: 'site_changed' });
  }
});
