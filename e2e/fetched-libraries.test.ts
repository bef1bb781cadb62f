import { expect, onTestFinished, test } from 'vitest';
import { largeLibrariesIn } from '../bench/kit/script-size';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { runProgram } from './program/running-program';

test('the editor of documents is fetched ahead, but React Flow and Konva only by the first screen that needs them', async () => {
  const site = await startPracticeSite();
  onTestFinished(() => site.close());
  const program = await runProgram({ siteAddress: site.address });
  onTestFinished(() => program.remove());
  await program.signIn('lin');
  const page = program.firstPage;
  // A reload while the program is still signing in would interrupt that.
  await page.getByRole('link', { name: '對話', exact: true }).waitFor();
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
  // The document editor is fetched ahead, because 新增文檔 in the File Menu opens a page in which one can type at once.
  await expect.poll(fetched).toEqual(['ProseMirror']);

  await open('工作流');
  await expect.poll(fetched).toContain('React Flow');
  expect(await fetched()).not.toContain('Konva');
  await open('媒體編輯');
  await page.getByTestId('media-editor-tab').filter({ hasText: '圖像編輯器' }).click();
  await expect.poll(fetched).toContain('Konva');
});
