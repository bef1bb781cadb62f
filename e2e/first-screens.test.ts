import { mkdir, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { PRACTICE_CODE } from '../practice-site/src/features/verification/feature';
import { runProgram, type RunningProgram } from './program/running-program';

/**
 * The browser logs the first message for every refused request, and the program logs the second one if it could not
 * start because the person could not be read.
 */
const REFUSALS = /the server responded with a status of|\[start\] the program did not start/;

let site: PracticeSite;
let program: RunningProgram;

beforeAll(async () => {
  site = await startPracticeSite();
  program = await runProgram({ siteAddress: site.address, system: 'windows', expects: REFUSALS });
});
afterAll(async () => {
  await program.remove();
  await site.close();
});
beforeEach(() => see('login-button'));
afterEach(async () => {
  await program.firstPage.evaluate(() => velmoraDesktop.tokenVault.clear());
  await program.firstPage.reload();
  expect(program.complaints).toEqual([]);
});

const see = (testId: string) => program.firstPage.getByTestId(testId).waitFor();
const startAgain = () => program.firstPage.reload();

/** Starts the page with a sign-in that was kept earlier. */
async function startAs(personId: string, accessSeconds = 3600): Promise<void> {
  const { access_token: accessToken, refresh_token: refreshToken } = site.tokens.signIn(personId);
  const expiresAt = Date.now() + accessSeconds * 1000;
  const kept = JSON.stringify({ accessToken, refreshToken, expiresAt, ownerId: personId });
  await program.firstPage.evaluate((text) => velmoraDesktop.tokenVault.write(text), kept);
  site.asked.length = 0;
  await startAgain();
}

test('an outdated build keeps its sign-in, and the next build opens with it', async () => {
  site.settings.minimumBuild = 26;
  // The access token has run out, so what is refused first is its renewal.
  await startAs('lin', 0);
  await see('update-required-screen');
  expect(site.asked.map(({ path }) => path)).toEqual(['/oauth/token']);
  await program.firstPage.getByRole('button', { name: '前往下載頁' }).click();
  const openedOutside = () => program.controls.told.openedOutside;
  await expect.poll(openedOutside).toEqual([`${site.address}/download`]);
  await see('update-required-screen');
  expect(await readdir(program.userDataFolder)).toContain('sign-in.bin');

  site.settings.minimumBuild = 1;
  await startAgain();
  await see('workspace-route-content');
});

test('a kept sign-in that cannot be read leads to the Login Screen, and the next one works', async () => {
  const kept = join(program.userDataFolder, 'sign-in.bin');
  await mkdir(kept);
  try {
    await startAgain();
    await see('login-button');
    await program.signIn('lin');
    await see('workspace-route-content');
  } finally {
    await rm(kept, { recursive: true });
  }
});

test('a sign-in that the site no longer accepts leads to the Login Screen, where a new one works', async () => {
  await startAs('lin');
  await see('workspace-route-content');
  const { authorization = '' } = site.asked.findLast(({ headers }) =>
    headers.authorization?.startsWith('Bearer '),
  )!.headers;
  site.tokens.revoke(site.tokens.signInOf(authorization.replace('Bearer ', ''))!.id);
  await startAgain();
  await see('login-button');
  expect(await readdir(program.userDataFolder)).not.toContain('sign-in.bin');
  await program.signIn('chen');
  await see('workspace-route-content');
});

test('a person with an unverified email, and then an unverified phone, can continue after each verification', async () => {
  site.tables.people.patch('mail', { phoneVerificationRequired: true, phone: null });
  const page = program.firstPage;
  const enterTheCode = async () => {
    await page.getByLabel('輸入驗證碼').fill(PRACTICE_CODE);
    await page.getByRole('button', { name: '確認' }).click();
  };
  await startAs('mail');
  await see('verify-email-screen');
  await enterTheCode();

  await see('verify-phone-screen');
  await page.getByPlaceholder('0912345678').fill('0912345678');
  await page.getByRole('button', { name: '發送驗證碼' }).click();
  await enterTheCode();
  await see('workspace-route-content');
  expect(site.tables.people.get('mail')).toMatchObject({ phone: '+886912345678', emailVerified: true });
});

test('the screen for an unverified phone replaces the shell, and the one for an outdated build replaces both', async () => {
  await startAs('lin');
  await see('workspace-route-content');
  // The bell is found before the change, because any request of the shell may then replace the screen.
  const bell = (await program.firstPage.getByRole('button', { name: /^通知/ }).elementHandle())!;
  site.tables.people.patch('lin', { phoneVerificationRequired: true });
  await bell.evaluate((button) => (button as HTMLElement).click());
  await see('verify-phone-screen');
  expect(await program.firstPage.getByTestId('title-bar-rail').count()).toBe(0);
  site.tables.people.patch('lin', { phoneVerificationRequired: false });

  const answer = { status: 426, body: { message: '請更新', updateUrl: null, minimumBuild: 30 } };
  const mend = site.disturb({ path: '/notification/api/notifications', answer });
  await startAgain();
  await see('update-required-screen');
  mend();
  expect(await program.firstPage.getByRole('button', { name: '前往下載頁' }).count()).toBe(0);
});

test('a sign-out from a screen without the workspace ends on the Login Screen, and asks nothing about a typed name', async () => {
  const { boxes } = program.controls;
  await startAs('new');
  await program.firstPage.getByTestId('choose-project-name').fill('門市');
  const asked = boxes.asked.length;
  await program.firstPage.getByRole('button', { name: '登出' }).click();
  await see('login-button');
  expect(boxes.asked).toHaveLength(asked);
  expect(await readdir(program.userDataFolder)).not.toContain('sign-in.bin');
});

test('a person without a project may continue without one, and is not asked again on this device', async () => {
  await startAs('new');
  await program.firstPage.getByTestId('choose-skip').click();
  await see('workspace-route-content');
  await startAgain();
  await see('workspace-route-content');
  expect(await program.firstPage.getByTestId('choose-a-project-screen').count()).toBe(0);
});

test('after 請先驗證手機, nothing asks again about words that the person has copied', async () => {
  const page = program.firstPage;
  const { boxes } = program.controls;
  await startAs('lin');
  await page.getByRole('link', { name: '媒體編輯' }).first().click();
  await page.getByRole('textbox', { name: '提示詞' }).fill('春季特賣');
  site.tables.people.patch('lin', { phoneVerificationRequired: true });
  await page.getByRole('button', { name: /^通知/ }).click();
  await page.getByRole('button', { name: '繼續' }).click();
  await see('verify-phone-screen');
  const asked = boxes.asked.length;
  await page.getByPlaceholder('0912345678').fill('0912345678');
  await page.getByRole('button', { name: '發送驗證碼' }).click();
  await page.getByLabel('輸入驗證碼').fill(PRACTICE_CODE);
  await page.getByRole('button', { name: '確認' }).click();
  await see('workspace-route-content');
  expect(boxes.asked).toHaveLength(asked);
});

test('a fault of the site signs nobody out', async () => {
  const mend = site.disturb({ path: '/workspace/api/start-up', answer: { status: 500, body: {} } });
  await startAs('lin');
  await program.firstPage.getByText('需要連線').waitFor();
  mend();
  await program.firstPage.getByRole('button', { name: '重新整理' }).click();
  await see('workspace-route-content');
});
