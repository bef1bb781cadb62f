/*
 * Tests the blocks of the editor in a real browser: pictures, code blocks, the table of contents,
 * bookmarks, files, links, and the dragging of lines. A test usually draws an editor from HTML,
 * acts with the mouse or the keyboard, and compares the document, the saved HTML or the drawn page
 * with what it expects. `redraw` switches the same editor to read-only where both modes matter.
 * Two tests use calls or timers that are answered by hand instead, so that they can choose the
 * order of events.
 */
import { CodeBlockView } from '@velmora/editor/nodes/code/code-block-view';
import { drawLatestSrc } from '@velmora/editor/nodes/image/draw-latest-src';
import { byCss } from '@velmora/test-kit/by-css';
import { caretAfter, outlineOf } from '@velmora/test-kit/editor/body-outline';
import { drawEditor, EDITOR_SITE } from '@velmora/test-kit/editor/draw-editor';
import { EXAMPLE_PICTURE } from '@velmora/test-kit/editor/example-bodies';
import { expectBriefly } from '@velmora/test-kit/expect-briefly';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';

const press = userEvent.keyboard;
const button = (name: string) => page.getByRole('button', { name });
const PICTURE = `<p>a</p><img alt="茶園" src="${EXAMPLE_PICTURE}" style="width: 300px"><p>b</p>`;

// The picture starts 300 wide. Dragging the right bar by 50 gives 350, and dragging the left bar
// 100 to the right, which is inwards, gives 250. Another 600 at the right would give 850, but the
// line ends at 560.
test('a picture is resized by its handles up to the width of the line, and aligned from its popup', async () => {
  const { editor, redraw } = await drawEditor({ content: PICTURE });
  const picture = page.getByAltText('茶園');
  // The picture is the second of the three blocks. The attributes are read anew on each call,
  // because every change creates a new document.
  const attrs = () => editor.state.doc.child(1).attrs;
  const dragBar = async (side: string, distance: number) => {
    await picture.hover();
    const bar = document.querySelector(`.editor-image-bar.is-${side}`)!;
    // The bar moves with the width of the picture, so its place is measured before each drag. The
    // pointer starts 5 pixels inside the bar and ends `distance` further, at the same height.
    const { left, top } = bar.getBoundingClientRect();
    await userEvent.dragAndDrop(bar, document.body, {
      sourcePosition: { x: 5, y: 60 },
      targetPosition: { x: left + 5 + distance, y: top + 60 },
      force: true,
    });
    return attrs().width;
  };
  // The three drags run one after the other, and each starts from the width that the one before
  // has left.
  expect([await dragBar('right', 50), await dragBar('left', 100), await dragBar('right', 600)]).toEqual([
    350, 250, 560,
  ]);

  // A click into the text must close the open popup. The second round then chooses an alignment,
  // after which the picture must still be selected and the editor must still have the focus.
  await picture.hover();
  await button('對齊方式').click();
  await page.getByText('a', { exact: true }).click();
  expect(document.querySelector<HTMLElement>('.editor-image-popover')!.hidden).toBe(true);
  await picture.click();
  await button('對齊方式').click();
  await button('靠右').click();
  expect([attrs().align, editor.isActive('image'), editor.isFocused]).toEqual(['right', true, true]);
  expect(editor.getHTML()).toContain('width="560" data-align="right"');

  await redraw({ editable: false });
  await picture.hover();
  await expect.element(page.getByTitle('對齊方式')).not.toBeVisible();
});

test("a picture from the site is loaded from the site's address, and stored by its path", async () => {
  const { editor } = await drawEditor({ content: '<img src="https://old.example/storage/5/a.png">' });
  // The saved address names another host. The host is replaced for display by the site of this
  // editor, and left out of the stored HTML.
  expect(editor.view.dom.querySelector('img')!.src).toBe(`${EDITOR_SITE}/storage/5/a.png`);
  expect(editor.getHTML()).toContain('src="/storage/5/a.png"');
});

test('only the newest source of a picture is shown, and a failed one is loaded again', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const [img, source] = [new Image(), handCalls<[string], string>()];
  // The repeated `a` starts no second request, so call 0 is for `a` and call 1 for `b`.
  for (const src of ['a', 'a', 'b']) drawLatestSrc(img, source, src);
  await source.at(1).fail();
  // This answer is late, because `b` has been asked for since. It must not be shown, although the
  // request for `b` has failed.
  await source.at(0).answer('data:,a');
  expect([img.src, warn.mock.calls.length]).toEqual(['', 1]);
  // A failed source may be asked for again, unlike one that is still loading. This is call 2,
  // which makes three calls in all.
  drawLatestSrc(img, source, 'b');
  await source.at(2).answer('data:,b');
  expect([img.src, source.calls.length]).toEqual(['data:,b', 3]);
});

test('code is coloured when it is typed or moved, and its button copies it without moving the caret', async () => {
  const { editor, copied } = await drawEditor({ content: '<p>a</p><p></p>' });
  // Finds the coloured words by the `keyword` in their inline style.
  const painted = () =>
    [...editor.view.dom.querySelectorAll('code [style*=keyword]')].map((span) => span.textContent);
  editor.commands.focus('end');
  await press('```js{Enter}const a');
  expect(painted()).toEqual(['const']);
  // Typing in the paragraph above shifts the code block to other positions. Its colours must move
  // along with it, and they must not appear in the saved JSON.
  caretAfter(editor, 'a');
  await press('bc{Enter}d');
  expect(painted()).toEqual(['const']);
  expect(JSON.stringify(editor.getJSON())).not.toContain('color');

  // The selection is kept from before the click, to compare it with the one after the click.
  const { selection } = editor.state;
  await expectBriefly(byCss('button.is-copied'), () => button('複製程式碼').click());
  expect([copied, editor.state.selection, editor.isFocused]).toEqual([['const a'], selection, true]);
});

test('the first key after creating a code block is typed into it', async () => {
  const { editor } = await drawEditor({ content: '<p></p><p>a</p>' });
  editor.chain().focus('start').setCodeBlock().run();
  // The text is inserted in the same task that creates the block, with no wait between them, just
  // as a very quick key would arrive.
  document.execCommand('insertText', false, '茶');
  await expect.poll(() => outlineOf(editor, true)).toEqual(['codeBlock(茶|)', 'a']);
});

test('the check mark is shown for a while after the last copy, and never after a failed one', async () => {
  const { editor } = await drawEditor({ content: '<pre>a</pre>' });
  const [timers, copy] = [createHandTimers(), handCalls<[string], boolean>()];
  const { dom } = new CodeBlockView(editor.state.doc.child(0), copy, timers);
  // Clicks the button and answers the copy, then lets `ms` pass and reports whether the mark is
  // shown. With null, it clicks nothing and just lets the time pass.
  const checkAfter = async (isCopied: boolean | null, ms: number) => {
    if (isCopied !== null) {
      dom.querySelector('button')!.click();
      await copy.at(-1).answer(isCopied);
    }
    await timers.pass(ms);
    return dom.querySelector('.is-copied') !== null;
  };
  // The second successful copy comes 1000 ms after the first and starts the time again. The mark
  // is therefore still there 1499 ms later, and gone after one more millisecond. Without the
  // restart, it would have ended 500 ms after the second copy.
  expect([
    await checkAfter(false, 0),
    await checkAfter(true, 1000),
    await checkAfter(true, 1499),
    await checkAfter(null, 1),
  ]).toEqual([false, true, true, false]);
});

test('the table of contents follows the headings and scrolls to them', async () => {
  // The empty lines on both sides make the body much higher than its frame, so that there is
  // something to scroll. The later heading stands in a quote, which shows that nested headings are
  // listed too.
  const content = `<div data-editor-toc></div><p>a</p>${'<p></p>'.repeat(20)}<blockquote>b</blockquote>${'<p></p>'.repeat(20)}`;
  const { editor } = await drawEditor({ content }, (body) => (
    <div className="h-80 overflow-auto">{body}</div>
  ));
  await expect.element(page.getByText('加入標題後，這裡會列出目錄')).toBeVisible();
  const entries = () =>
    [...document.querySelectorAll<HTMLElement>('.editor-toc button')].map(
      (entry) => `${entry.textContent} ${entry.style.paddingLeft}`,
    );

  caretAfter(editor, 'b');
  editor.commands.setHeading({ level: 3 });
  caretAfter(editor, 'a');
  // The marks make a heading of level 2 without words, which gets a placeholder in the list. It is
  // indented by 0.5rem, and the heading of level 3 by 1.4rem.
  await press('{Enter}## ');
  expect(entries()).toEqual(['未命名標題 0.5rem', 'b 1.4rem']);
  await press('茶{Enter}more words');
  expect(entries()).toEqual(['茶 0.5rem', 'b 1.4rem']);

  await button('b').click();
  // The place is polled, because scrolling may take a while. The heading comes to rest 64 pixels
  // below the top of the window.
  await expect.poll(() => Math.round(document.querySelector('h3')!.getBoundingClientRect().top)).toBe(64);
});

test('a click opens a bookmark and saves a file, but opens a link in the text only if the body is read-only', async () => {
  const content = `<p><a href="https://a.example">連結</a></p><a data-editor-bookmark href="https://b.example"></a>
    <a data-editor-file href="/storage/1/c.pdf" data-name="報價.pdf"></a>`;
  const { opened, saved, redraw } = await drawEditor({ content });
  const link = (name: string) => page.getByRole('link', { name });
  // The middle and the right click together may open the bookmark just once.
  await link('https://b.example').click({ button: 'middle' });
  await link('https://b.example').click({ button: 'right' });
  await link('報價.pdf').click();
  // The text link comes last, because the buttons of its popup cover the blocks below.
  await link('連結').click();
  expect([opened, saved]).toEqual([
    ['https://b.example'],
    [{ address: `${EDITOR_SITE}/storage/1/c.pdf`, name: '報價.pdf' }],
  ]);

  await redraw({ editable: false });
  await link('連結').click();
  await commands.moveMouse(0.9, 0.9, 1);
  await expect.element(button('複製連結')).not.toBeInTheDocument();
  // This listener runs first and cancels the click. The editor must leave a cancelled click alone,
  // so the number of saved files stays 1.
  document.addEventListener('click', (event) => event.preventDefault(), { capture: true, once: true });
  await link('報價.pdf').click();
  expect([opened.at(-1), saved.length]).toEqual(['https://a.example', 1]);
});

test('a card, a file, and a link in a read-only body, shows where it leads if its words name another website', async () => {
  const evil = 'https://evil.example/';
  const content = `<p>請到 <a href="${evil}"><strong>bank</strong>.com</a><a href="https://a.example/" title="bank.com">說明</a> 或
    <a href="https://www.bank.com/a">bank.com</a></p>
    <a data-editor-bookmark href="${evil}" data-title="網路銀行" data-site="bank.com"></a>
    <a data-editor-file href="${evil}" data-name="bank.com 對帳單.pdf"></a>`;
  const { editor, redraw } = await drawEditor({ content });
  const body = page.getByRole('textbox');
  await expect
    .element(body)
    .toHaveTextContent(
      `請到 bank.com說明 或 bank.com網路銀行bank.com（${evil}）bank.com 對帳單.pdf（${evil}）`,
    );

  // The added addresses are just drawn. The HTML must therefore be the same before and after the
  // switch to read-only.
  const saved = editor.getHTML();
  await redraw({ editable: false });
  await expect
    .element(page.getByText('請到'))
    .toHaveTextContent(`請到 bank.com（${evil}）說明（https://a.example/） 或 bank.com`);
  expect(editor.getHTML()).toBe(saved);
});

const LINES = '<p>甲</p><p>乙乙乙乙乙乙</p><p>丙</p>';
const ITEMS = '<ul><li>乙乙乙乙<ul><li>丙</li></ul></li><li>丁</li><li>甲</li></ul>';

// The horizontal half makes no difference to the place, just the height does. Below the line of an
// item that has a nested list, the dropped item becomes the first one of that list, as in `ul(甲;
// 丙)`. In the third case the order stays, since `甲` already stands above the target.
test.each([
  [LINES, 'right', 'below', ['乙乙乙乙乙乙', '甲', '丙']],
  [LINES, 'left', 'below', ['乙乙乙乙乙乙', '甲', '丙']],
  [LINES, 'right', 'above', ['甲', '乙乙乙乙乙乙', '丙']],
  [ITEMS, 'left', 'below', ['ul(乙乙乙乙, ul(甲; 丙); 丁)', '']],
  [ITEMS, 'right', 'above', ['ul(甲; 乙乙乙乙, ul(丙); 丁)', '']],
])(
  'of %s, a block that is dropped at the %s half of a line lands %s it by the height of the pointer',
  async (...given) => {
    const [content, side, place, expected] = given;
    const { editor, screen } = await drawEditor({ content });
    // The handle belongs to the line under the pointer, so hovering chooses the block that is
    // dragged.
    await screen.getByText('甲').hover();
    const target = await screen.getByText(/^乙+$/).findElement();
    const { width, height } = target.getBoundingClientRect();
    await userEvent.dragAndDrop(document.querySelector('.editor-line-handle button')!, target, {
      targetPosition: {
        x: width * (side === 'left' ? 0.01 : 0.95),
        y: height * (place === 'above' ? 0.2 : 0.8),
      },
      force: true,
    });
    expect(outlineOf(editor)).toEqual(expected);
  },
);
