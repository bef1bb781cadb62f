import { expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

let site: PracticeSite;
let program: RunningProgram;

sharedByTests(
  async () => {
    site = await startPracticeSite();
    site.tables.people.patch('new', { emailVerified: false, phoneVerificationRequired: true });
    program = await runProgram({ siteAddress: site.address, system: 'windows', expects: /status of 422/ });
  },
  async () => {
    await program.remove();
    await site.close();
  },
);

test('a newcomer verifies, joins a project, and receives a notice at once', async () => {
  const page = program.firstPage;
  await page.getByTestId('login-button').waitFor();
  await program.signIn('new');

  await page.getByTestId('verify-email-screen').waitFor();
  await page.getByLabel('輸入驗證碼').fill('1');
  await page.keyboard.press('Enter');
  await page.getByText('驗證碼不正確').waitFor();
  await page.getByLabel('輸入驗證碼').fill('123456');
  await page.keyboard.press('Enter');

  await page.getByTestId('verify-phone-screen').waitFor();
  await page.getByLabel('手機號碼').fill('0912345678');
  await page.getByRole('button', { name: '發送驗證碼' }).click();
  await page.getByLabel('輸入驗證碼').fill('123456');
  await page.keyboard.press('Enter');
  expect(site.tables.people.get('new')?.phone).toBe('+886912345678');

  await page.getByTestId('choose-project-search').fill('中庭');
  await page.getByTestId('choose-project-hit').getByRole('button', { name: '加入' }).click();

  await expect.poll(() => site.live.channels()).toContain('private-App.User.User.new');
  site.tables.notifications.put({
    id: 'import',
    personId: 'new',
    read: false,
    icon: 'board',
    title: '匯入完成',
    body: '匯入了 12 筆資料。',
    createdAt: new Date().toISOString(),
    go: { app: 'board', view_id: '7' },
  });
  await page.getByRole('button', { name: '通知，1 則未讀' }).click();
  await page.getByRole('dialog', { name: '通知' }).getByText('匯入完成').click();
  await expect.poll(() => new URL(page.url()).pathname).toBe('/board/setting/7');
  await page.getByRole('button', { name: '通知', exact: true }).waitFor();
  expect(site.tables.notifications.get('import')?.read).toBe(true);
});
