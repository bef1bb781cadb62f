import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { readEveryStore } from './program/kept-on-the-device';
import {
  newDataFolder,
  removeDataFolder,
  startRunningProgram,
  type RunningProgram,
} from './program/running-program';

// Each start of the program takes seconds, on a busy machine many.
vi.setConfig({ testTimeout: 180_000 });

let site: PracticeSite;
let dataFolder: string;
let program: RunningProgram;

beforeEach(async () => {
  site = await startPracticeSite();
  dataFolder = await newDataFolder();
});
afterEach(async () => {
  await program.stop();
  await site.close();
  await removeDataFolder(dataFolder);
});

async function start(): Promise<Page> {
  program = await startRunningProgram({ siteAddress: site.address, dataFolder });
  return program.page;
}

const shellOf = (page: Page) => page.getByTestId('workspace-route-content');
const signIns = () => site.asked.filter(({ path }) => path === '/oauth/token').length;

/** Whether a picture of the site can be drawn. */
const draws = (page: Page) =>
  page.evaluate(async (address) => {
    const picture = new Image();
    picture.src = address;
    return picture.decode().then(
      () => true,
      () => false,
    );
  }, `${site.address}/media/lin.svg`);

test('signs in once, and opens from what the device keeps while the site is down', async () => {
  let page = await start();
  await page.getByTestId('login-button').waitFor();
  expect(site.asked).toEqual([]);
  await program.signIn('lin');
  await shellOf(page).getByText('AI Agent').waitFor();
  expect(await page.title()).toBe('AI Agent - Velmora');
  expect(await draws(page)).toBe(true);
  const sealed = await readFile(join(dataFolder, 'sign-in.bin'), 'latin1');
  expect(sealed).not.toMatch(/lin|Token/);
  await program.end();

  page = await start();
  await shellOf(page).getByText('AI Agent').waitFor();
  expect(signIns()).toBe(1);
  await program.end();

  await site.close();
  page = await start();
  program.complaints.expect(/ERR_CONNECTION_REFUSED/);
  await shellOf(page).getByText('AI Agent').waitFor();
  expect(await draws(page)).toBe(true);
  await page.getByRole('link', { name: '媒體編輯' }).click();
  await page.getByText('需要連線').waitFor();
  await program.end();
});

test('a sign-out closes the other windows and leaves nothing of the person on the device', async () => {
  const page = await start();
  await program.signIn('lin');
  await shellOf(page).getByText('AI Agent').waitFor();
  await draws(page);
  await expect.poll(() => site.asked.map(({ path }) => path)).toContain('/api/client-config');

  const opened = program.windows.waitForEvent('page');
  await page.getByRole('button', { name: '檔案' }).click();
  await expect.poll(() => program.hand.menus.shown()).toContain('新增視窗');
  program.hand.menus.choose('新增視窗');
  const other = await opened;
  await shellOf(other).waitFor();
  const before = Object.values(await readEveryStore(other)).join('\n');
  expect(before).toContain('林怡君');

  await other.getByRole('button', { name: '檔案' }).click();
  await expect.poll(() => program.hand.menus.shown()).toContain('登出');
  program.hand.menus.choose('登出');
  await other.getByTestId('login-button').waitFor();

  expect(page.isClosed()).toBe(true);
  expect(program.openWindows()).toHaveLength(1);
  const kept = await readEveryStore(other);
  const left = Object.keys(kept).filter((place) => /林怡君|\blin\b|atrium/.test(place + kept[place]));
  expect(left).toEqual([]);
  expect(await readdir(dataFolder)).not.toContain('sign-in.bin');
  expect(site.asked.some(({ method, path }) => `${method} ${path}` === 'DELETE /api/message/token')).toBe(
    true,
  );
  await program.end();
});
