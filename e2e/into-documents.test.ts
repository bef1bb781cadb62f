import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';

let site: PracticeSite;
let program: RunningProgram;

beforeAll(async () => {
  site = await startPracticeSite({ seeds: ['document'] });
  program = await runProgram({
    siteAddress: site.address,
    // While this browser is offline, it cannot load the program's own files either. An app may still try that when it
    // is idle.
    expects: /ERR_INTERNET_DISCONNECTED|WebSocket|Failed to fetch dynamically imported module/,
  });
  await program.signIn('lin');
});
afterAll(async () => {
  await program.remove();
  await site.close();
});

test("a link in the agent's reply opens the page that it wrote into", async () => {
  const page = program.firstPage;
  const box = page.getByRole('main').getByRole('textbox').last();
  await box.fill('寫進「想讀的書」：再加一本食譜。');
  // Right after the start, nothing can be sent until the local database is open. 送出 is off until then.
  await page.getByRole('main').getByRole('button', { name: '送出', exact: true }).click();
  await page.getByRole('link', { name: '開啟文件' }).click();
  await page.getByTestId('page-column').getByText('再加一本食譜。').waitFor();
});

test('新增文檔 in the File menu creates a page while another app is open, and the page can be read offline', async () => {
  const page = program.firstPage;
  const column = page.getByTestId('page-column');
  const leave = async () => {
    await page.getByRole('link', { name: '看板', exact: true }).click();
    await column.waitFor({ state: 'detached' });
  };
  await leave();
  await page.getByTestId('title-bar-menu-file').click();
  await expect.poll(() => program.controls.menus.shown()).toContain('新增文檔');
  program.controls.menus.choose('新增文檔');

  await page.keyboard.type('週末清單\n買花', { delay: 60 });
  await column.locator('.tiptap').waitFor();
  const id = page.url().split('/').at(-1)!;
  await expect.poll(() => site.services.pages.cachedLines(id)).toContain('買花');
  await page.getByRole('navigation', { name: '文件列表' }).getByText('週末清單').first().waitFor();
  // A colleague's rename is synced after the words, so once it is there, the device has the words too.
  site.tables.document_pages.patch(id, { title: '週日清單' });
  await page.getByRole('navigation', { name: '頁面路徑' }).getByText('週日清單').waitFor();

  await leave();
  await page.context().setOffline(true);
  await page.getByRole('link', { name: '文檔', exact: true }).click();
  await page.getByRole('navigation', { name: '文件列表' }).getByText('週日清單').first().click();
  await column.getByText('買花').waitFor();
  await page.getByTestId('page-top-bar').getByTestId('reconnect-button').waitFor();

  await page.context().setOffline(false);
  await page.getByRole('button', { name: '切換編輯模式' }).waitFor();
});
