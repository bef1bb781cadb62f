import { existsSync } from 'node:fs';
import { expect, onTestFinished, test } from 'vitest';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { DESK_ELEMENT } from '../src/preload/stand-in/desk-layer';
import { temporaryFolder } from '../src/main/work-folder/testing/temporary-folder';
import { runProgram } from './program/running-program';

test('a new user gets an answer, has a command run in a folder of theirs, has a page opened, and clears the browser', async () => {
  const folder = temporaryFolder({ '九月對帳.csv': '', 'README.md': '' });
  const site = await startPracticeSite({ seeds: ['agents'] });
  onTestFinished(() => site.close());
  const program = await runProgram({ siteAddress: site.address, answeredBy: 'person' });
  onTestFinished(() => program.remove());
  await program.signIn('lin');

  const page = program.firstPage;
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
  const messages = page.getByTestId('message-list-scroll');

  await press(/^導覽員/);
  await press('示範一則完整的回覆');
  await press('送出');
  await messages.getByRole('table').getByText('山蘇').waitFor();
  await page.getByRole('heading', { name: '中庭植栽的預算' }).waitFor();

  await site.services.computers.whenReported('lin');
  await press('開啟 AI 對話');
  await press(/^檔案小幫手/);
  await press(/^設定：/);
  await press(/^環境：/);
  await page.getByRole('menuitem', { name: '建立環境' }).click();
  await page.getByTestId('environment-create-name').fill('對帳');
  await press('選資料夾…');
  await page.waitForFunction((desk) => document.activeElement?.localName === desk, DESK_ELEMENT);
  await page.keyboard.press('Control+A');
  await page.keyboard.type(folder);
  await page.keyboard.press('Enter');
  await page.getByTestId('environment-create-folder').waitFor();
  await press('建立');
  await page.getByRole('button', { name: /環境：對帳/ }).waitFor();

  await press('執行 ls');
  await press('送出');
  await press('同意');
  await messages.getByText('九月對帳.csv').waitFor();

  await page.getByRole('textbox', { name: '輸入訊息' }).fill('開啟網頁');
  await press('送出');
  await press('同意');
  await messages.getByText('海港散文讀書會').first().waitFor();
  await page.getByTestId('browser-menu-toggle').click();
  expect(await page.getByTestId('browser-menu-tab').textContent()).toContain('港邊書店');

  const profileSwitch = program.agentBrowsers[0]!.spawnargs.find((arg) => arg.startsWith('--user-data-dir='));
  const profile = profileSwitch!.slice('--user-data-dir='.length);
  expect(existsSync(profile)).toBe(true);
  await page.getByTestId('browser-menu-clear-profile').click();
  await page.getByTestId('browser-clear-profile-confirm').click();
  await page.getByTestId('browser-clear-profile-confirm').waitFor({ state: 'detached' });
  expect(existsSync(profile)).toBe(false);
});
