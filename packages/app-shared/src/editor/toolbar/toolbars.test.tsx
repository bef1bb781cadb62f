/*
 * Tests the formatting toolbar in both of its forms: the editor's own floating one, and one that a
 * host draws from the states it is told. For the host's form, `drawWithHostBar` records each state
 * and presses buttons by mode and key, so a test can also press a button that is no longer
 * offered.
 */
import { caretAfter, outlineOf, selectWords } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { createHandFormatBar } from '@velmora/test-kit/editor/hand-format-bar';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

// The pointer stays where a test left it, so it is moved away, or the next test could begin with
// something hovered.
afterEach(() => userEvent.unhover(document.body));

const toolbar = page.getByRole('toolbar');
const button = (name: string) => page.getByRole('button', { name });

test('the toolbar formats selected text, which stays selected, and links it, after which the person writes on', async () => {
  const { editor, redraw } = await drawEditor({ content: '<p>one</p><p>two</p><p>green tea</p>' });
  selectWords(editor, 'tea');
  await button('粗體').click();
  // This press works only if the one before it left both the focus and the selection in place.
  await button('斜體').click();
  await expect.element(button('粗體')).toHaveAttribute('aria-pressed', 'true');
  await button('超連結').click();
  await page.getByPlaceholder('貼上連結').fill('example.com');
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => editor.view.dom.querySelector('a[href="https://example.com"] strong em')?.textContent)
    .toBe('tea');

  // The typing goes on without a click, so the focus must be back in the editor with the caret
  // behind the linked word.
  await userEvent.keyboard('!');
  expect(outlineOf(editor)).toEqual(['one', 'two', 'green tea!']);
  await expect.element(toolbar).not.toBeInTheDocument();
  selectWords(editor, 'tea');
  await expect.element(toolbar).toBeVisible();
  await redraw({ editable: false });
  await expect.element(toolbar).not.toBeInTheDocument();
});

async function drawWithHostBar() {
  const { host, shown, press } = createHandFormatBar();
  const drawn = await drawWithColleague('<p>one</p><p>two</p>', { host: { formatBar: host } });
  const state = () => shown.getState().at(-1);
  // The result is undefined when the latest state is null or none was told yet.
  const litKeys = () => state()?.buttons.flatMap((each) => (each.lit ? [each.key] : []));
  return { ...drawn, shown, press, state, litKeys };
}

test("a host's toolbar is updated only when its buttons change, and these do nothing once they no longer apply", async () => {
  const { editor, shown, press, state, litKeys, redraw } = await drawWithHostBar();
  caretAfter(editor, 'one');
  expect([state()?.mode, litKeys()]).toEqual(['insert', ['text']]);
  // Typing a letter changes no button, and `block:open` has no chosen block to open here. The
  // number of told states must therefore stay the same.
  const told = shown.getState().length;
  await userEvent.keyboard('s');
  press('insert', 'block:open');
  expect(shown.getState()).toHaveLength(told);

  press('insert', 'h2');
  expect(litKeys()).toEqual(['h2']);
  // With text selected the bar is in the mode `text`, so a press from `insert` comes too late. The
  // outline shows that `two` became neither a list nor a quote.
  selectWords(editor, 'two');
  press('text', 'bold');
  press('text', 'bulletList');
  press('insert', 'quote');
  expect([state()?.mode, litKeys()]).toEqual(['text', ['bold']]);
  expect(outlineOf(editor)).toEqual(['heading(ones)', 'two']);
  await expect.element(toolbar).not.toBeInTheDocument();

  await redraw({ editable: false });
  expect(state()).toBeNull();
});

test("the grip opens a block's actions on a host's toolbar, and only the person's own actions close them", async () => {
  const { editor, colleague, press, state } = await drawWithHostBar();
  await page.getByText('two').hover();
  await button('操作區塊').click();
  expect(
    state()
      ?.buttons.slice(0, 4)
      .map(({ label }) => label),
  ).toEqual(['關閉', '複製', '刪除', '文字']);
  // Moving the caret is the person's own action, and it closes the block's actions.
  caretAfter(editor, 'one');
  expect(state()?.mode).toBe('insert');

  press('insert', 'block:open');
  // The two letters move the block `two` from position 5 to 7. The actions must stay open and
  // follow it, or the next press would duplicate the wrong place.
  colleague.commands.insertContentAt(1, 'XX');
  press('block', 'block:duplicate');
  expect([outlineOf(editor), state()?.mode]).toEqual([['XXone', 'two', 'two'], 'insert']);

  editor.view.dom.blur();
  expect(state()).toBeNull();
});
