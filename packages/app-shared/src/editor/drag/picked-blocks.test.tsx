/*
 * Checks that picked blocks stay picked, with no others added, while the document changes around
 * them. Two editors share a document: one belongs to the user under test, and the colleague's
 * makes changes from elsewhere. Typically a test picks blocks with a drag box, lets something
 * happen, and then deletes, types or uses the block menu. The outline left behind shows which
 * blocks the selection really covered, so the selection itself is hardly ever read.
 */
import type { Editor } from '@tiptap/core';
import { selectedBlocksRange } from '@velmora/editor/content-editor/block-selection';
import { caretAfter, outlineOf, positionOf } from '@velmora/test-kit/editor/body-outline';
import { dragBox } from '@velmora/test-kit/editor/drag-box';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

const itemsOf = (...items: string[]) => items.map((item) => `<li>${item}</li>`).join('');
const LIST = `<ul>${itemsOf('牛奶', '雞蛋', '麵粉', '砂糖')}</ul><p>下面</p>`;
const NESTED = `<ul><li>清單<ul>${itemsOf('牛奶', '雞蛋', '麵粉', '砂糖')}</ul></li></ul><p>下面</p>`;
/**
 * The list has a single ul, so replace is enough for it, while its items need replaceAll.
 */
const CHECKS = LIST.replace('<ul>', '<ul data-type="taskList">').replaceAll(
  '<li>',
  '<li data-type="taskItem">',
);
const LINES = '<p>牛奶</p><p>雞蛋</p><p>麵粉</p><p>砂糖</p><p>下面</p>';
/**
 * With a string as pattern, replace changes the first match only. The quote therefore opens before
 * 牛奶 and closes after 砂糖, and 下面 stays outside.
 */
const QUOTE = LINES.replace('<p>', '<blockquote><p>').replace('砂糖</p>', '砂糖</p></blockquote>');

interface Drawn {
  editor: Editor;
  colleague: Editor;
  receivePhoto(): Promise<void>;
}

/**
 * The mark goes in front of 下面, so an expected '!下面' proves that the colleague's change has
 * arrived.
 */
const types = ({ colleague }: Pick<Drawn, 'colleague'>) =>
  colleague.commands.insertContentAt(positionOf(colleague, '下面'), '!');
/**
 * Adds a line with 新 after the given words. The chain stops at the first split that succeeds, so
 * the same helper serves list items, task items and plain lines.
 */
const addsLineAfter =
  (words: string) =>
  ({ colleague }: Drawn) => {
    caretAfter(colleague, words);
    colleague
      .chain()
      .first(({ commands }) => [
        () => commands.splitListItem('listItem'),
        () => commands.splitListItem('taskItem'),
        () => commands.splitBlock(),
      ])
      .run();
    colleague.commands.insertContent('新');
  };
/**
 * Returns a function, so that the keys are sent when the test runs its action and not while the
 * table of cases is built.
 */
const press = (keys: string) => () => userEvent.keyboard(keys);
/**
 * Opens the menu of the block handle and clicks the given rows in turn, through submenus if
 * needed. A row matches by the beginning of its name, since more text may follow.
 */
const clicks =
  (...rows: string[]) =>
  async () => {
    await page.getByRole('button', { name: '操作區塊' }).click();
    for (const row of rows) await page.getByRole('menuitem', { name: new RegExp(`^${row}`) }).click();
  };

/**
 * Waits for the block selection after the release, because an action that came too early would
 * meet the old caret.
 */
async function pickBlocks(editor: Editor, first = '雞蛋', last = '麵粉'): Promise<void> {
  const release = await dragBox(editor, first, last);
  await release();
  await expect.poll(() => selectedBlocksRange(editor.state.selection)).not.toBeNull();
}

// The columns are the name, the content, the action between picking and Delete, and the outline
// that must remain. 雞蛋 and 麵粉 are picked in all rows. After 複製 there are two pairs of them and
// Delete removes one, so four items remain. Actions that take the pair out of its list split that
// list in two, which is why 牛奶 and 砂糖 then stand in separate lists.
test.each<[string, string, (drawn: Drawn) => unknown, string[]]>([
  ['a colleague has typed in a list', LIST, types, ['ul(牛奶; 砂糖)', '!下面']],
  ['a colleague has typed below a quote', QUOTE, types, ['quote(牛奶; 砂糖)', '!下面']],
  ['a colleague has added a line below', LINES, addsLineAfter('麵粉'), ['牛奶', '新', '砂糖', '下面']],
  [
    'a colleague has added an item above',
    NESTED,
    addsLineAfter('牛奶'),
    ['ul(清單, ul(牛奶; 新; 砂糖))', '下面'],
  ],
  [
    'a colleague has added a line between',
    QUOTE,
    addsLineAfter('雞蛋'),
    ['quote(牛奶; 新; 麵粉; 砂糖)', '下面'],
  ],
  [
    'a photo has arrived between',
    LINES,
    ({ receivePhoto }) => receivePhoto(),
    ['牛奶', 'image(/1.png)', '麵粉', '砂糖', '下面'],
  ],
  ['Ctrl+B', LIST, press('{Control>}b{/Control}'), ['ul(牛奶; 砂糖)', '下面']],
  [
    'Ctrl+B and its undo',
    CHECKS,
    press('{Control>}b{/Control}{Control>}z{/Control}'),
    ['checks(牛奶; 砂糖)', '下面'],
  ],
  ['Tab', CHECKS, press('{Tab}'), ['checks(牛奶; 砂糖)', '下面']],
  ['Shift+Tab', LIST, press('{Shift>}{Tab}{/Shift}'), ['ul(牛奶)', 'ul(砂糖)', '下面']],
  ['複製', LIST, clicks('複製'), ['ul(牛奶; 雞蛋; 麵粉; 砂糖)', '下面']],
  ['中標題', LIST, clicks('變更區塊', '中標題'), ['ul(牛奶)', 'ul(砂糖)', '下面']],
  ['待辦清單', LIST, clicks('變更區塊', '待辦清單'), ['ul(牛奶)', 'ul(砂糖)', '下面']],
  ['項目清單', LINES, clicks('變更區塊', '項目清單'), ['牛奶', '砂糖', '下面']],
])(
  'Delete removes the blocks that were picked with the drag box, and no others, after %s',
  async (_, html, act, left) => {
    const { editor, colleague, screen, adapter } = await drawWithColleague(html);
    caretAfter(editor, '雞蛋');
    const input = screen.container.querySelector<HTMLInputElement>('input[accept*=heic]')!;
    // Answers the upload that is still pending, and returns when the picture is in the document.
    const receivePhoto = async () => {
      await adapter.uploadImage.calls[0]!.answer('/1.png');
      await expect.poll(() => outlineOf(editor).join()).toContain('image');
    };
    // The upload starts at the caret before the blocks are picked. Other cases with the same
    // content never answer it, and no image appears in their outlines. The wait makes sure that
    // receivePhoto finds a first call.
    if (html === LINES) {
      await userEvent.upload(input, new File(['x'], '1.png', { type: 'image/png' }));
      await expect.poll(() => adapter.uploadImage.calls).toHaveLength(1);
    }
    await pickBlocks(editor);
    await act({ editor, colleague, receivePhoto });
    await userEvent.keyboard('{Delete}');
    expect(outlineOf(editor)).toEqual(left);
  },
);

test.each([
  ['ArrowDown', 'ArrowUp', '雞蛋'],
  ['ArrowUp', 'ArrowDown', '麵粉'],
])('Shift with %s selects one list item after the other, and with %s one less', async (more, less, first) => {
  const { editor } = await drawWithColleague(LIST);
  caretAfter(editor, first);
  // The first press selects the words of the item, and the second the item.
  await userEvent.keyboard(`{Shift>}{${more}}{${more}}{${more}}{${more}}{${less}}{/Shift}`);
  // Going down, the presses select the words of 雞蛋, then 雞蛋, then 麵粉 and 砂糖 too, and the press
  // back gives up 砂糖. Going up from 麵粉 mirrors this and gives up 牛奶, so both cases delete the same
  // two items. Ctrl+B in between must leave the pick unchanged.
  await userEvent.keyboard('{Control>}b{/Control}{Delete}');
  expect(outlineOf(editor)).toEqual(['ul(牛奶; 砂糖)', '下面']);
});

const MIXED = `<p>牛奶</p><ul>${itemsOf('雞蛋', '麵粉')}</ul><p>砂糖</p>`;
const IN_QUOTE = `<blockquote><ul>${itemsOf('牛奶', '雞蛋', '麵粉')}</ul></blockquote><p>砂糖</p>`;
const WITH_CHILD = `<ul>${itemsOf('牛奶', `雞蛋<ul>${itemsOf('麵粉')}</ul>`)}</ul><p>砂糖</p>`;

// The columns are the menu row, the content, the first and last picked block, and the resulting
// outline. Neighbours that were not picked keep their kind, so a list is split around the change.
// 引用區塊 takes blocks out of a quote if they are already in one, and 文字 leaves a nested item in a
// list of its own.
test.each([
  ['中標題', MIXED, '牛奶', '砂糖', ['heading(牛奶)', 'heading(雞蛋)', 'heading(麵粉)', 'heading(砂糖)']],
  ['程式碼區塊', MIXED, '雞蛋', '砂糖', ['牛奶', 'codeBlock(雞蛋)', 'codeBlock(麵粉)', 'codeBlock(砂糖)']],
  ['數字清單', MIXED, '牛奶', '砂糖', ['ol(牛奶; 雞蛋; 麵粉; 砂糖)']],
  ['數字清單', LIST, '雞蛋', '麵粉', ['ul(牛奶)', 'ol(雞蛋; 麵粉)', 'ul(砂糖)', '下面']],
  ['待辦清單', LIST, '雞蛋', '雞蛋', ['ul(牛奶)', 'checks(雞蛋)', 'ul(麵粉; 砂糖)', '下面']],
  ['引用區塊', LIST, '雞蛋', '麵粉', ['ul(牛奶)', 'quote(ul(雞蛋; 麵粉))', 'ul(砂糖)', '下面']],
  ['引用區塊', LIST, '砂糖', '砂糖', ['ul(牛奶; 雞蛋; 麵粉)', 'quote(ul(砂糖))', '下面']],
  ['引用區塊', IN_QUOTE, '雞蛋', '麵粉', ['quote(ul(牛奶))', 'ul(雞蛋; 麵粉)', '砂糖']],
  ['中標題', IN_QUOTE, '雞蛋', '雞蛋', ['quote(ul(牛奶); heading(雞蛋); ul(麵粉))', '砂糖']],
  ['文字', WITH_CHILD, '雞蛋', '雞蛋', ['ul(牛奶)', '雞蛋', 'ul(麵粉)', '砂糖']],
])('%s changes exactly the picked blocks (%#)', async (row, html, first, last, changed) => {
  const { editor } = await drawWithColleague(html);
  const before = outlineOf(editor);
  await pickBlocks(editor, first, last);
  await clicks('變更區塊', row)();
  // Empty entries of the outline are left out, so only blocks with content are compared.
  expect(outlineOf(editor).filter(Boolean)).toEqual(changed);
  // A single undo must restore everything, so the whole change has to be one step of the history.
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(outlineOf(editor)).toEqual(before);
});

test.each([
  ['a key', press('茶')],
  ['an input method', async () => (await compose('ㄔ'), endComposing('茶'))],
])('%s replaces only the picked blocks after a colleague has typed', async (_, type) => {
  const drawn = await drawWithColleague(LIST);
  await pickBlocks(drawn.editor);
  // The colleague types after the picking and before the replacement, so the selection has to
  // survive a change from outside.
  types(drawn);
  await type();
  await expect.poll(() => outlineOf(drawn.editor)).toEqual(['ul(牛奶; 茶; 砂糖)', '!下面']);
});

test('picked cells stay picked while a colleague types, and can then be merged', async () => {
  const { editor, colleague } = await drawWithColleague(
    '<table><tr><td>一</td><td>二</td></tr><tr><td>三</td><td>四</td></tr></table><p>下面</p>',
  );
  caretAfter(editor, '一');
  await page.getByText('二', { exact: true }).click({ modifiers: ['Shift'] });
  // The colleague types in a picked cell, in one that is not picked, and below the table. The
  // position is looked up anew each time, because the previous insertion has moved the text.
  for (const words of ['二', '四', '下面'])
    colleague.commands.insertContentAt(positionOf(colleague, words), '!');
  await page.getByRole('button', { name: '合併儲存格' }).click();
  expect(outlineOf(editor)).toEqual(['table(row(一, !二); row(三; !四))', '!下面']);
});

test('cells are no longer picked once a colleague has put others between them', async () => {
  const { editor, colleague } = await drawWithColleague('<table><tr><td>一</td><td>二</td></tr></table>');
  caretAfter(editor, '一');
  await page.getByText('二', { exact: true }).click({ modifiers: ['Shift'] });
  caretAfter(colleague, '一');
  // The new column comes between the two picked cells, and the caret moves into its cell before 新
  // is written. Delete may not remove that word.
  colleague.chain().addColumnAfter().goToNextCell().insertContent('新').run();
  await userEvent.keyboard('{Delete}');
  expect(outlineOf(editor)[0]).toContain('新');
});

test('a nested item can be selected again while the block handle stands beside it', async () => {
  const { editor } = await drawWithColleague(NESTED);
  for (const _ of ['once', 'again']) {
    await pickBlocks(editor, '雞蛋', '雞蛋');
    // Waiting for the handle makes sure that the second drag begins with it already in place.
    await expect.element(page.getByRole('button', { name: '操作區塊' })).toBeVisible();
  }
  await userEvent.keyboard('{Delete}');
  expect(outlineOf(editor)).toEqual(['ul(清單, ul(牛奶; 麵粉; 砂糖))', '下面']);
});

test.each([
  [LIST, ['ul(牛奶; 雞蛋; 麵粉; 新|; 砂糖)', '下面']],
  [NESTED, ['ul(清單, ul(牛奶; 雞蛋; 麵粉; 新|; 砂糖))', '下面']],
  [CHECKS, ['checks(牛奶; 雞蛋; 麵粉; 新|; 砂糖)', '下面']],
  [QUOTE, ['quote(牛奶; 雞蛋; 麵粉; 新|; 砂糖)', '下面']],
  [LINES, ['牛奶', '雞蛋', '麵粉', '新|', '砂糖', '下面']],
])(
  'Enter begins a new line behind the selected blocks, and deletes none of them: %s',
  async (html, expected) => {
    const { editor } = await drawWithColleague(html);
    // The first round picks two blocks and the second only the last of them. Both expect the same
    // outline, because the new line goes behind the end of the selection. The content is set again
    // after each round, so that they start alike.
    for (const first of ['雞蛋', '麵粉']) {
      await pickBlocks(editor, first, '麵粉');
      await userEvent.keyboard('{Enter}新');
      expect(outlineOf(editor, true)).toEqual(expected);
      editor.commands.setContent(html);
    }
  },
);

test('selected items that are dragged to the upper half of a line land above it', async () => {
  const { editor } = await drawWithColleague(LIST);
  await pickBlocks(editor);
  // The handle is dragged while two items are picked, and both must travel with it in their order.
  const held = await pickUp(page.getByRole('button', { name: '操作區塊' }));
  await held.moveTo(page.elementLocator(editor.view.dom).getByText('牛奶'), 0.1);
  await held.release();
  await expect.poll(() => outlineOf(editor)).toEqual(['ul(雞蛋; 麵粉; 牛奶; 砂糖)', '下面']);
});
