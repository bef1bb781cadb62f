import { chromium, type Browser, type Page } from 'playwright-core';
import { createServer, type ViteDevServer } from 'vite';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { roleEndpoints } from '@velmora/core/settings/project/roles/role-requests';
import { MARKET } from '../../practice-site/src/features/projects/seed';
import { startPracticeSite, type PracticeSite } from '../../practice-site/src/practice-site';
import { pageChromiumPath } from '../../scripts/chromium-path.mjs';
import type { Client } from './window';

declare const client: Client;

const START_UP = '/workspace/api/start-up';
let server: ViteDevServer;
let browser: Browser;
let site: PracticeSite;
let kept: string | null;
let first: Page;
let second: Page;
const pageErrors: string[] = [];

beforeAll(async () => {
  server = await createServer({
    configFile: false,
    resolve: { tsconfigPaths: true },
    server: { host: '127.0.0.1', port: 0, hmr: false },
    optimizeDeps: { noDiscovery: true },
    logLevel: 'error',
  });
  await server.listen();
  browser = await chromium.launch({ executablePath: pageChromiumPath() });
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

beforeEach(async () => {
  site = await startPracticeSite({ accessSeconds: 240, seeds: ['projects'] });
  const { access_token, refresh_token, expires_in } = site.tokens.signIn('lin');
  site.settings.accessSeconds = 3600;
  kept = JSON.stringify({
    accessToken: access_token,
    refreshToken: refresh_token,
    expiresAt: Date.now() + expires_in * 1000,
    ownerId: 'lin',
  });
  const context = await browser.newContext();
  context.on('weberror', (error) => pageErrors.push(String(error.error())));
  context.on('console', (message) => {
    // The browser itself logs an error for every refused request.
    if (message.type() === 'error' && !/status of 401/.test(message.text())) pageErrors.push(message.text());
  });
  await context.exposeFunction('vault', (act: string, text?: string) => {
    if (act === 'write') kept = text!;
    if (act === 'clear') kept = null;
    return kept;
  });
  const open = async () => {
    const page = await context.newPage();
    await page.goto(`${server.resolvedUrls!.local[0]}e2e/two-windows/window.html?site=${site.address}`);
    await page.waitForFunction(() => 'client' in window);
    return page;
  };
  [first, second] = [await open(), await open()];
});
afterEach(async () => {
  await first.context().close();
  await site.close();
  expect(pageErrors.splice(0)).toEqual([]);
});

const asked = (path: string) => site.asked.filter((request) => request.path === path);

test('ten requests at once in each of two windows make one renewal, and all carry its token', async () => {
  const askTenTimes = (page: Page) =>
    page.evaluate(async (path) => {
      await Promise.all(Array.from({ length: 10 }, () => client.http.json(path)));
    }, START_UP);
  await Promise.all([askTenTimes(first), askTenTimes(second)]);

  expect(asked('/oauth/token')).toHaveLength(1);
  const { accessToken } = JSON.parse(kept!) as { accessToken: string };
  expect(asked(START_UP).map(({ headers }) => headers.authorization)).toEqual(
    Array(20).fill(`Bearer ${accessToken}`),
  );
});

test('a site that refuses every token is asked twice, with one renewal between', async () => {
  await first.evaluate(() => client.tokens.ensure());
  site.asked.length = 0;
  site.disturb({ except: '/oauth/token', answer: { status: 401, body: { message: 'Unauthenticated.' } } });
  const status = await first.evaluate(
    (path) => client.http.json(path).catch((error: { status?: number }) => error.status),
    START_UP,
  );
  expect(status).toBe(401);
  expect(site.asked.map(({ path }) => path)).toEqual([START_UP, '/oauth/token', START_UP]);
});

test('if one window clears the start-up copy, a write that another window began earlier is discarded', async () => {
  await first.evaluate(() => {
    const write = client.startUpCopy.beginWrite('lin');
    Object.assign(window, { write });
  });
  await second.evaluate(() => client.startUpCopy.clear());
  const words = await first.evaluate(() =>
    (window as unknown as { write(value: unknown): Promise<void> })
      .write({ currentUser: 'lin' })
      .catch((error: Error) => error.message),
  );
  expect(words).toMatch('was cleared, maybe in another tab, after this write began');
  expect(await second.evaluate(() => client.startUpCopy.read('lin'))).toBeNull();
});

test('rights of one role that two windows tick at the same moment are both saved', async () => {
  const { project, planner } = MARKET;
  const tick = (page: Page, right: string) =>
    page.evaluate((given) => client.addRight(...given), [project, planner, right] as const);
  const held = site.hold(roleEndpoints.change);
  const ticks = [tick(first, 'automation')];
  await held.arrived();
  ticks.push(tick(second, 'profile'));
  // The second window reads the role before its save, unless it waits for the first.
  await second.evaluate((path) => client.http.json(path), START_UP);
  held.release();
  await Promise.all(ticks);
  expect(site.tables.projectRoles.get(planner)!.capabilities).toEqual(
    expect.arrayContaining(['automation', 'profile']),
  );
});

test('a sign-out in the midst of a renewal leaves nothing behind', async () => {
  const held = site.hold({ path: '/oauth/token' });
  const renewal = first.evaluate(() => client.tokens.ensure());
  await held.arrived();
  await first.evaluate(() => client.tokens.clear());
  held.release();
  expect({ renewal: await renewal, kept }).toEqual({ renewal: null, kept: null });
  await expect.poll(() => asked('/api/message/token').map(({ status }) => status)).toEqual([204]);
});
