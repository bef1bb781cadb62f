import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { profileFolderOf } from '../src/main/desktop-shell/chromium/profile-folder';
import { readEveryStore } from './program/kept-on-the-device';
import { REFUSED_AT_SIGN_OUT, runProgram, type RunningProgram } from './program/running-program';

let site: PracticeSite;
let program: RunningProgram;

beforeEach(async () => {
  site = await startPracticeSite();
  program = await runProgram({ siteAddress: site.address, system: 'windows', expects: REFUSED_AT_SIGN_OUT });
});
afterEach(async () => {
  await program.remove();
  await site.close();
});

const appOf = (page: Page) =>
  page.getByTestId('workspace-route-content').getByRole('button', { name: '附加檔案' });
const asked = (path: string) => site.asked.filter((request) => request.path === path);

async function chooseInTheFileMenu(page: Page, label: string): Promise<void> {
  await page.getByTestId('title-bar-menu-file').click();
  await expect.poll(() => program.controls.menus.shown()).toContain(label);
  program.controls.menus.choose(label);
}

/** The files of the browser's databases in which the person's data can still be read. */
async function databaseFilesWithTheirData(): Promise<string[]> {
  const folder = join(profileFolderOf(program.userDataFolder), 'Default', 'IndexedDB');
  const found: string[] = [];
  for (const file of await readdir(folder, { recursive: true, withFileTypes: true })) {
    // The browser may delete the file meanwhile.
    const bytes = file.isFile() && (await readFile(join(file.parentPath, file.name)).catch(() => null));
    const holds = (words: string) => bytes && (bytes.includes(words) || bytes.includes(words, 0, 'utf16le'));
    if (['林怡君', '中庭改造'].some(holds)) found.push(file.name);
  }
  return found;
}

/** Whether a picture that the site keeps can be drawn. */
const draws = (page: Page) =>
  page.evaluate(async (address) => {
    const picture = new Image();
    picture.src = address;
    return picture.decode().then(
      () => true,
      () => false,
    );
  }, `${site.address}/media/lin.svg`);

/** How many windows have the database open. Each of them waits for the lock that its worker holds while it lives. */
const windowsOfTheDatabase = (page: Page) =>
  page.evaluate(async () => {
    const { pending = [] } = await navigator.locks.query();
    return pending.filter(({ name }) => name!.startsWith('life of database')).length;
  });

test('signs in once, and opens from what the device keeps while the site is down', async () => {
  await program.firstPage.getByTestId('login-button').waitFor();
  expect(site.asked).toEqual([]);
  await program.signIn('lin');
  await appOf(program.firstPage).waitFor();
  expect(await program.firstPage.title()).toBe('AI Agent - Velmora');
  expect(await draws(program.firstPage)).toBe(true);

  program = await program.startAgain();
  await appOf(program.firstPage).waitFor();
  expect(asked('/oauth/token')).toHaveLength(1);

  program = await program.startAgain({ expects: /ERR_CONNECTION_REFUSED/ }, () => site.close());
  await appOf(program.firstPage).waitFor();
  expect(await draws(program.firstPage)).toBe(true);
  await program.firstPage.getByRole('link', { name: '媒體編輯' }).click();
  await program.firstPage.getByText('需要連線').waitFor();
});

test('a sign-out closes the other windows and leaves nothing of the person on the device', async () => {
  const { firstPage, nextPage, userDataFolder } = program;
  await program.signIn('lin');
  await appOf(firstPage).waitFor();
  await draws(firstPage);
  await expect.poll(() => asked('/api/client-config')).toHaveLength(1);
  expect(await readFile(join(userDataFolder, 'sign-in.bin'), 'latin1')).not.toContain('Token');

  const opening = nextPage();
  await chooseInTheFileMenu(firstPage, '新增視窗');
  const second = await opening;
  await appOf(second).waitFor();
  expect(Object.values(await readEveryStore(second)).join()).toContain('林怡君');
  expect(await databaseFilesWithTheirData()).not.toEqual([]);

  await chooseInTheFileMenu(second, '登出');
  await second.getByTestId('login-button').waitFor();
  expect(firstPage.isClosed()).toBe(true);
  expect(program.pages()).toHaveLength(1);
  const kept = Object.entries(await readEveryStore(second));
  const left = kept.filter((entry) => /林怡君|\blin\b|中庭改造/.test(entry.join())).map(([place]) => place);
  expect(left).toEqual([]);
  await expect.poll(databaseFilesWithTheirData).toEqual([]);
  const picturesAsked = asked('/media/lin.svg').length;
  await draws(second);
  expect(asked('/media/lin.svg')).toHaveLength(picturesAsked + 1);
  expect(await readdir(userDataFolder)).not.toContain('sign-in.bin');
  await expect.poll(() => asked('/api/message/token').map(({ status }) => status)).toEqual([204]);
});

test('when the first window crashes, the other keeps what is typed, syncs again and signs out', async () => {
  const { firstPage, nextPage, controls, windows, userDataFolder } = program;
  await program.signIn('lin');
  await appOf(firstPage).waitFor();
  await expect.poll(() => site.sync.connections()).toBe(1);
  const opening = nextPage();
  await chooseInTheFileMenu(firstPage, '新增視窗');
  const second = await opening;
  const box = second.getByRole('main').getByRole('textbox');
  await box.fill('還沒送出');
  // Both windows have to open the database before the crash, because the test is about opening it again.
  await expect.poll(() => windowsOfTheDatabase(second)).toBe(2);

  const reopened = second.waitForEvent('console', (message) => message.text().includes('opened anew'));
  const syncsBefore = site.sync.asked.length;
  await controls.crash(windows[0]!);
  await reopened;
  await expect.poll(() => site.sync.asked.length).toBeGreaterThan(syncsBefore);
  expect(await box.inputValue()).toBe('還沒送出');

  // The sign-out asks first, because the words in the send box would be lost.
  controls.boxes.answerNext('確定');
  await chooseInTheFileMenu(second, '登出');
  await second.getByTestId('login-button').waitFor();
  expect(Object.values(await readEveryStore(second)).join()).not.toMatch(/林怡君|中庭改造/);
  expect(await readdir(userDataFolder)).not.toContain('sign-in.bin');
});
