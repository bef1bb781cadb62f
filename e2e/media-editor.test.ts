import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FileChooser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { largeLibrariesIn } from '../bench/kit/script-size';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';

let site: PracticeSite;
let program: RunningProgram;

beforeAll(async () => {
  site = await startPracticeSite({ seeds: ['assets', 'mediaEditor'] });
  program = await runProgram({ siteAddress: site.address });
  await program.signIn('lin');
});
afterAll(async () => {
  await program.remove();
  await site.close();
});

const PHOTO = join(import.meta.dirname, 'platform-services/half-red-half-blue.heic');

async function chooseFile(page: Page, press: () => Promise<void>, path: string): Promise<void> {
  const [chooser]: [FileChooser, void] = await Promise.all([page.waitForEvent('filechooser'), press()]);
  await chooser.setFiles(path);
}

test('a picture made from words is kept, put away, downloaded in another format and sent in a chat', async () => {
  const page = program.firstPage;
  const main = page.getByRole('main');
  const dialog = page.getByRole('dialog');
  const button = (name: string) => main.getByRole('button', { name, exact: true });
  const pick = async (name: string, option: string) => {
    await main.getByRole('combobox', { name }).click();
    await page.getByRole('option', { name: option }).click();
  };

  await page.getByRole('link', { name: '媒體編輯', exact: true }).click();
  await pick('主題', '版畫');
  await main.getByRole('textbox', { name: '提示詞' }).click();
  await page.keyboard.insertText('柿子樹下的茶席');
  await button('選擇圖片').click();
  await chooseFile(page, () => dialog.getByRole('button', { name: '上傳新圖片' }).click(), PHOTO);
  await main.getByRole('img', { name: '參考圖片 1' }).waitFor();
  await button('生成圖片').click();
  await main.getByRole('img', { name: 'Generated 0' }).hover();
  await button('永久保存').click();

  await page.getByRole('button', { name: /^資源/ }).click();
  const card = main
    .getByTestId('asset-card')
    .filter({ has: page.getByRole('img', { name: '柿子樹下的茶席' }) });
  await card.hover();
  await card.getByRole('combobox').click();
  await page.getByRole('option', { name: '靈感' }).click();
  await expect.poll(() => card.getByRole('combobox').textContent()).toContain('靈感');
  await card.getByRole('button', { name: '下載' }).click();
  await dialog.getByRole('radio', { name: 'PNG' }).click();
  await dialog.getByRole('button', { name: '下載' }).click();
  await dialog.waitFor({ state: 'detached' });

  const folder = join(program.userDataFolder, 'Downloads');
  const downloaded = () => readdir(folder).catch(() => []);
  await expect.poll(downloaded).toEqual([expect.stringMatching(/\.png$/)]);
  const [name] = await downloaded();
  expect((await readFile(join(folder, name!))).subarray(1, 4).toString()).toBe('PNG');

  await page.getByRole('link', { name: 'AI Agent', exact: true }).click();
  await button('附加檔案').click();
  await dialog.getByRole('button', { name: '柿子樹下的茶席' }).click();
  await dialog.getByRole('button', { name: /^加入/ }).click();
  await main.getByRole('list', { name: '附件' }).getByRole('listitem').waitFor();
});

test('a large library is fetched by the first screen that needs it, and not before', async () => {
  const page = program.firstPage;
  await page.reload();
  // The browser would forget all but the first 250 files.
  await page.evaluate(() => performance.setResourceTimingBufferSize(10_000));
  const fetched = async () =>
    largeLibrariesIn(
      await page.evaluate(() =>
        performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname),
      ),
    );
  const open = (app: string) => page.getByRole('link', { name: app, exact: true }).click();

  await open('對話');
  await page.getByRole('button', { name: '內部對話' }).first().waitFor();
  await open('看板');
  await page.getByTestId('board-toolbar').waitFor();
  await open('媒體編輯');
  await page.getByRole('button', { name: '生成圖片' }).waitFor();
  expect(await fetched()).toEqual([]);

  await open('工作流');
  await expect.poll(fetched).toContain('React Flow');
  await open('文檔');
  await expect.poll(fetched).toContain('ProseMirror');
  expect(await fetched()).not.toContain('Konva');
  await open('媒體編輯');
  await page.getByTestId('media-editor-tab').filter({ hasText: '圖像編輯器' }).click();
  await expect.poll(fetched).toContain('Konva');
});
