import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { editFileEndpoints } from '@velmora/core/media-editor/image-editor/edit-file-endpoints';
import type { Point } from '@velmora/core/media-editor/image-editor/geometry';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { DESK_ELEMENT } from '../src/preload/stand-in/desk-layer';
import { runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

let site: PracticeSite;
let program: RunningProgram;

sharedByTests(
  async () => {
    site = await startPracticeSite({ seeds: ['assets', 'mediaEditor'] });
    program = await runProgram({ siteAddress: site.address, answeredBy: 'person' });
    await program.signIn('lin');
  },
  async () => {
    await program.remove();
    await site.close();
  },
);

const PHOTO = join(import.meta.dirname, 'platform-services/half-red-half-blue.heic');

/**
 * Chooses the photo. Without a real desktop, the page shows a replacement of the system's file dialog, in which the
 * path is typed.
 */
async function choosePhoto(page: Page, press: () => Promise<void>): Promise<void> {
  await press();
  await page.waitForFunction((desk) => document.activeElement?.localName === desk, DESK_ELEMENT);
  await page.keyboard.type(PHOTO);
  await page.keyboard.press('Enter');
}

test('a generated picture can be kept, added to a favourite, downloaded in another format and attached to a message', async () => {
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
  await choosePhoto(page, () => dialog.getByRole('button', { name: '上傳新圖片' }).click());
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

test('an edited picture is downloaded as the canvas shows it, and is restored if the window closes right after a change', async () => {
  let editor = editorOn(program.firstPage);
  const { page, button, drag, layers, listed } = editor;
  await page.getByRole('link', { name: '媒體編輯', exact: true }).click();
  await page.getByRole('button', { name: /^資源/ }).click();
  const card = page.getByTestId('asset-card').filter({ has: page.getByRole('img', { name: '清晨的山' }) });
  await card.hover();
  await card.getByRole('button', { name: '編輯圖片' }).click();
  await expect.poll(() => editor.coloursAt([180, 200])).toEqual([expect.arrayContaining([255])]);

  // Crops the picture to its left half.
  await editor.pressAt(180, 200);
  await button('裁切').click();
  await button('確定').and(page.locator(':enabled')).waitFor();
  const { x, y, width, height } = (await page.getByTestId('image-crop-stage').boundingBox())!;
  const middle = { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
  await drag({ x: middle.x + 180, y: middle.y + 135 }, { x: middle.x, y: middle.y + 135 });
  await button('確定').click();
  await button('邊框').click();
  await button('實線').click();

  await button('新增文字').click();
  const words = page.getByRole('textbox', { name: '文字內容' });
  await words.press('Control+a');
  const keys = await page.context().newCDPSession(page);
  for (const text of ['ㄕ', 'ㄕㄢ', '山']) {
    await keys.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  }
  await keys.send('Input.insertText', { text: '山上' });
  await expect.poll(() => words.textContent()).toBe('山上');

  await button('繪圖模式').click();
  await drag(await editor.clientOf(20, 80), await editor.clientOf(340, 80));
  await button('橡皮擦').click();
  await drag(await editor.clientOf(180, 40), await editor.clientOf(180, 120));

  await button('選擇').click();
  await editor.pressAt(180, 200);
  const handle = (await page.getByTestId('rotate-handle').boundingBox())!;
  const grabbed = { x: handle.x + handle.width / 2, y: handle.y + handle.height / 2 };
  const centre = await editor.clientOf(180, 135);
  await drag(grabbed, { x: centre.x - (grabbed.y - centre.y), y: centre.y + (grabbed.x - centre.x) });
  // Edits without a pause between them are undone together. The save waits for a longer pause than that.
  const lastSave = () => JSON.stringify(site.askedFor(editFileEndpoints.update).at(-1)?.body);
  await expect.poll(lastSave).toMatch(/"rotation":[^0]/);

  await button('圖層').click();
  await expect.poll(listed).toEqual(['繪圖', '山上', '圖片']);
  const boxOf = async (at: number) => (await layers.nth(at).getByTestId('layer-grip').boundingBox())!;
  const [top, second] = [await boxOf(0), await boxOf(1)];
  await drag({ x: top.x + 8, y: top.y + 8 }, { x: second.x + 8, y: second.y + 14 });
  const reordered = ['山上', '繪圖', '圖片'];
  await expect.poll(listed).toEqual(reordered);
  await page.keyboard.press('Control+z');
  await expect.poll(listed).toEqual(['繪圖', '山上', '圖片']);
  await page.keyboard.press('Control+Shift+z');
  await expect.poll(listed).toEqual(reordered);

  await button('設計檔案').click();
  await button('下載').click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('radio', { name: 'PNG' }).click();
  await dialog.getByRole('button', { name: '下載' }).click();
  await dialog.waitFor({ state: 'detached' });
  const shown = await editor.coloursAt(...POINTS);
  const file = join(program.userDataFolder, 'Downloads/image-edit.png');
  const savedColours = async () => coloursOf(page, await readFile(file, 'base64'), POINTS);
  // The file is there before all of it is written.
  await expect.poll(savedColours).toEqual(shown);
  const [rubbedOut, stroke, border, clear] = shown;
  expect({ stroke, border, clear }).toEqual({ stroke: BLACK, border: BLACK, clear: [0, 0, 0, 0] });
  expect([rubbedOut![0]! > 100, rubbedOut![3]]).toEqual([true, 255]);

  // The window closes right after the last change.
  await drag(await editor.clientOf(180, 200), await editor.clientOf(240, 200));
  await expect.poll(() => editor.coloursAt([60, 200])).toEqual([[0, 0, 0, 0]]);
  const left = await editor.coloursAt(...POINTS);
  program.windows[0]!.close();
  await program.ended;
  program = await program.startAgain();
  editor = editorOn(program.firstPage);
  await editor.page.getByRole('link', { name: '媒體編輯', exact: true }).click();
  await editor.page.getByRole('button', { name: '圖像編輯器' }).click();
  await expect.poll(() => editor.coloursAt(...POINTS)).toEqual(left);
  await editor.button('圖層').click();
  await expect.poll(editor.listed).toEqual(reordered);
});

const BLACK = [0, 0, 0, 255];

/** Points in the erased part of the stroke, in the stroke, on the border, on the bare canvas, and along the words. */
const POINTS: [number, number][] = [
  [180, 80],
  [120, 80],
  [250, 223],
  [20, 200],
  ...Array.from({ length: 12 }, (_, at): [number, number] => [108 + 4 * at, 135]),
];

/** What a PNG file holds at these points. */
const coloursOf = (page: Page, png: string, points: [number, number][]) =>
  page.evaluate(
    async ([base64, asked]) => {
      const picture = new Image();
      picture.src = `data:image/png;base64,${base64}`;
      await picture.decode();
      const pen = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
      pen.drawImage(picture, 0, 0);
      return asked.map(([x, y]) => [...pen.getImageData(x, y, 1, 1).data]);
    },
    [png, points] as const,
  );

/**
 * Returns functions for the image editor on a page. Their points are pixels of the canvas, which is shown at its own
 * size.
 */
function editorOn(page: Page) {
  const layers = page.getByTestId('image-editor-layers').getByRole('listitem');
  const clientOf = async (x: number, y: number) => {
    const paper = (await page.getByTestId('image-editor-paper').boundingBox())!;
    return { x: paper.x + x, y: paper.y + y };
  };
  return {
    page,
    layers,
    clientOf,
    listed: () => layers.allTextContents(),
    button: (name: string) => page.getByRole('button', { name, exact: true }),
    async pressAt(x: number, y: number) {
      const at = await clientOf(x, y);
      await page.mouse.click(at.x, at.y);
    },
    async drag(from: Point, to: Point) {
      await page.mouse.move(from.x, from.y);
      await page.mouse.down();
      await page.mouse.move(to.x, to.y, { steps: 4 });
      await page.mouse.up();
    },
    /** What the stage draws there: red, green, blue and how opaque. */
    coloursAt: (...points: [number, number][]) =>
      page.evaluate((asked) => {
        const sheet = document.querySelector<HTMLCanvasElement>('[data-test=image-editor-stage] canvas')!;
        const paper = document.querySelector('[data-test=image-editor-paper]')!;
        const [from, corner] = [paper.getBoundingClientRect(), sheet.getBoundingClientRect()];
        const pen = sheet.getContext('2d')!;
        return asked.map(([x, y]) => [
          ...pen.getImageData(
            (from.x - corner.x + x) * devicePixelRatio,
            (from.y - corner.y + y) * devicePixelRatio,
            1,
            1,
          ).data,
        ]);
      }, points),
  };
}
