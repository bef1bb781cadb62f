/*
 * Tests export and import in the browser, from the page's menu through the dialogs to the lines
 * stored by the test site. The helpers open a seeded page, choose from the menu and fill the
 * import box, and the tests then check the shown body, the saved files or the stored lines. Some
 * tests hold back the request for the page's body, to act while the end of the page is still
 * unknown.
 */
import { openApp } from '@velmora/test-kit/apps/open-app';
import { button, chooseInMenu, expectNotice, pageBody } from '@velmora/test-kit/document/page-controls';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import DocumentApp from '../../document-app';
import {
  IMPORT_BAD_JSON,
  IMPORT_FAILED,
  IMPORT_TOO_LARGE,
  MOST_IMPORT_BYTES,
} from '@velmora/core/document/transfer/import-rules';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { setOnline } from '@velmora/test-kit/set-online';

const { reading, handbook } = SEEDED_PAGES;
const FIRST_LINE = '先從港口的歷史讀起，再找幾本談庭園的書。';

/**
 * Waits for the words before it returns, so a test starts with a loaded body. `lines` reads what
 * the site has stored, without empty lines.
 */
async function open(id: string = reading, words = FIRST_LINE) {
  const app = await openApp({ app: DocumentApp, at: `/document/${id}`, seed: ['document'] });
  await expect.element(pageBody()).toHaveTextContent(words);
  return { ...app, lines: async () => (await app.site.services.pages.lines(id)).filter(Boolean) };
}

const importBox = () => screen.getByRole('textbox', { name: '要匯入的內容' });
const format = (name: string) => screen.getByRole('radio', { name });
/**
 * The name matters as much as the content, because the dialog takes the format from it.
 */
const pick = (name: string, content: BlobPart) =>
  screen.getByTestId('import-file').upload(new File([content], name));

/**
 * Returns right after the click. The caller has to wait for the result.
 */
async function importAs(name: string, text: string) {
  await chooseInMenu('匯入');
  await format(name).click();
  await importBox().fill(text);
  await button('匯入').click();
}

test('匯出 copies and saves the chosen format, and its JSON can be imported again completely', async () => {
  const { copied, saved, lines } = await open(handbook, '開店與關店');
  const before = await lines();
  await chooseInMenu('匯出');
  await expectAccessible();
  await button('下載檔案').click();
  await format('JSON').click();
  await button('下載檔案').click();
  // The label is back to 複製 after a moment, so the check has to be running before the click.
  await expectBriefly(button('已複製'), () => button('複製').click());
  // The dialog starts with Markdown, so the first file is the .md one. The second must equal the
  // copied JSON.
  expect(saved).toMatchObject([
    { name: '門市手冊.md', text: expect.stringContaining('[開店與關店](') },
    { name: '門市手冊.json', text: copied[0] },
  ]);

  await userEvent.keyboard('{Escape}');
  await importAs('JSON', copied[0]!);
  // An import adds to the end and replaces nothing, so the lines are there twice, in the same
  // order.
  await expect.poll(lines).toEqual([...before, ...before]);
});

test('an import switches to 編輯 and adds whole blocks after the last one', async () => {
  const { lines, site } = await open();
  // The last row is broken over two lines. The table must still have two rows, the header and one
  // more, so 下冊 belongs to the cell of 上冊 and is no row of its own.
  await importAs('Markdown', '| 書名 | 備註 |\n| --- | --- |\n| 港口 | 上冊\n下冊 |');
  await expect.element(button('切換檢視模式')).toBeVisible();
  await importAs('Markdown', '最後一行');
  await expect.element(pageBody()).toHaveTextContent('最後一行');
  // The import gives the focus to the editor. Without this wait, the next key could be pressed too
  // early and go elsewhere.
  await expect.poll(() => document.activeElement?.classList.contains('tiptap')).toBe(true);
  await userEvent.keyboard('！');
  await expect.poll(lines).toEqual([FIRST_LINE, expect.stringContaining('下冊'), '最後一行！']);
  expect((await site.services.pages.body(reading)).content?.[1]).toMatchObject({
    type: 'table',
    content: { length: 2 },
  });
});

test('what is typed while a picked file is read is not replaced by the file', async () => {
  await open();
  await chooseInMenu('匯入');
  const bytes = Promise.withResolvers<ArrayBuffer>();
  // The read of the picked file hangs on this promise, which leaves time to type before the bytes
  // arrive.
  const reading = vi.spyOn(File.prototype, 'arrayBuffer').mockReturnValueOnce(bytes.promise);
  onTestFinished(() => reading.mockRestore());
  await pick('notes.md', '檔案');
  await importBox().click();
  await userEvent.keyboard('剛打的字');
  bytes.resolve(new TextEncoder().encode('檔案').buffer);
  // Gives the late text a chance to arrive. Without it, the check could pass before the file was
  // read at all.
  await nextFrames();
  await expect.element(importBox()).toHaveValue('剛打的字');
});

/**
 * Builds a row of empty cells. The cells are one shared object, which is fine because the row is
 * turned into JSON.
 */
const rowOf = (cells: number) => ({
  type: 'tableRow',
  content: Array(cells).fill({ type: 'tableCell', content: [{ type: 'paragraph' }] }),
});

// The texts fail in different ways: as JSON, as a page, or by their shape. The uneven table has
// 110 + 100 = 210 cells, but as a full grid it would have 110 × 101 = 11110. In the last case the
// good paragraph must not get in either, so an import is taken whole or not at all.
test.each([
  ['no JSON', '# 標題'],
  ['a number', '42'],
  ['null', 'null'],
  ['JSON of something else', '{"name":"x"}'],
  [
    'hundreds of quotes, each inside the last',
    `${'{"type":"blockquote","content":['.repeat(500)}{"type":"paragraph"}${']}'.repeat(500)}`,
  ],
  [
    'a table cell across a million columns',
    '{"type":"table","content":[{"type":"tableRow","content":[{"type":"tableCell","attrs":{"colspan":1000000},"content":[{"type":"paragraph"}]}]}]}',
  ],
  [
    'a table with one long row and many short ones',
    JSON.stringify({ type: 'table', content: [110, ...Array<number>(100).fill(1)].map(rowOf) }),
  ],
  [
    'a good block and an unknown one',
    '[{"type":"paragraph","content":[{"type":"text","text":"半"}]},{"type":"video"}]',
  ],
])('%s shows an error and changes nothing', async (_name, text) => {
  await open();
  await expectNotice(IMPORT_BAD_JSON, () => importAs('JSON', text));
  expect((await pageBody().findElement()).textContent).toBe(FIRST_LINE);
});

test('before the body has loaded, an import fails because the end is unknown, and an export waits', async () => {
  const { site, router, saved } = await open();
  const id = await site.services.pages.make({ personId: 'lin', title: '草稿', content: ['原文'] });
  // Holds the request for the body of this one page, so its title can appear while its body is
  // missing.
  const held = await site.hold({ method: 'GET', path: pageEndpoints.readUpdates.path.replace(':id', id) });
  await router.navigate(`/document/${id}`);
  // From here on the app is surely waiting for the body, not still on its way to the page.
  await held.arrived();
  await expect.element(screen.getByRole('navigation', { name: '頁面路徑' })).toHaveTextContent('草稿');
  await expectNotice(IMPORT_FAILED, () => importAs('Markdown', '最後一行'));
  await expectNotice('複製失敗', () => chooseInMenu('複製 Markdown'));
  await chooseInMenu('匯出');
  await expect.element(button('下載檔案')).toBeDisabled();
  await held.release();
  // The dialog was opened before the body came. It must fill itself without being opened again.
  await button('下載檔案').click();
  await expect.poll(() => saved).toMatchObject([{ name: '草稿.md', text: '原文' }]);
  // The refused import must not be carried out late, once the body is there.
  await expect.poll(() => site.services.pages.lines(id)).toEqual(['原文']);
});

test('before the page is left, the person is asked about a text that could not be imported', async () => {
  const { site, router, asked, path } = await open();
  const id = await site.services.pages.make({ personId: 'lin', title: '草稿', content: ['原文'] });
  const held = await site.hold({ method: 'GET', path: pageEndpoints.readUpdates.path.replace(':id', id) });
  await router.navigate(`/document/${id}`);
  await held.arrived();
  await expect.element(screen.getByRole('navigation', { name: '頁面路徑' })).toHaveTextContent('草稿');
  // Fails because the body is still held, which leaves a text that would be lost with the page.
  await importAs('Markdown', '最後一行');
  history.back();
  await expect.poll(() => asked).toHaveLength(1);
  // Answering no keeps the person on the page. pop() also empties the list, so the next check for
  // one question counts a new one.
  asked.pop()!.answer(false);
  await screen.getByRole('navigation', { name: '文件列表' }).getByText('工地會議紀錄').click();
  await expect.poll(() => asked).toHaveLength(1);
  asked.pop()!.answer(false);
  expect(path()).toBe(`/document/${id}`);

  await held.release();
  await expect.element(pageBody()).toHaveTextContent('原文');
  await chooseInMenu('匯入');
  // The failed text is back in the box, although the dialog was closed in between.
  await expect.element(importBox()).toHaveValue('最後一行');
  await button('匯入').click();
  await expect.element(pageBody()).toHaveTextContent('最後一行');
  history.back();
  await expect.element(pageBody()).toHaveTextContent(FIRST_LINE);
  // After the successful import nothing is kept any more, so leaving asks no question.
  expect(asked).toEqual([]);
  await expect.poll(() => site.services.pages.lines(id)).toEqual(['原文', '最後一行']);
});

test('a picked file sets the text and the format, a file that is not text or too large changes nothing, and offline the import is refused', async () => {
  await open();
  await chooseInMenu('匯入');
  // Spaces and line breaks alone do not count as a text to import.
  await importBox().fill(' \n');
  await expect.element(button('匯入')).toBeDisabled();
  // The upper-case ending must be recognised too.
  await pick('page.JSON', '"文字"');
  await expect.element(importBox()).toHaveValue('"文字"');
  await expect.element(format('JSON')).toBeChecked();
  // The name promises Markdown, but the content cannot be read as text, so the box keeps what it
  // had.
  await pick('picture.md', new Uint8Array([0x89, 0x50, 0xff]));
  await expect.element(screen.getByText('無法讀取這個檔案')).toBeVisible();
  // Pretends the size instead of building a huge file. One byte over the limit is enough, as the
  // limit itself is still allowed.
  const size = vi.spyOn(Blob.prototype, 'size', 'get').mockReturnValue(MOST_IMPORT_BYTES + 1);
  await pick('export.md', 'a');
  await expect.element(screen.getByText(IMPORT_TOO_LARGE)).toBeVisible();
  size.mockRestore();
  await expect.element(importBox()).toHaveValue('"文字"');
  await expectAccessible();

  setOnline(false);
  await expectNotice('目前離線，無法匯入。', () => button('匯入').click());
  expect((await pageBody().findElement()).textContent).toBe(FIRST_LINE);

  setOnline(true);
  await chooseInMenu('匯入');
  // An import refused offline counts as failed, so its text is offered again.
  await expect.element(importBox()).toHaveValue('"文字"');
});
