/*
 * Drives the editor in a real browser with keys and the mouse, and compares the resulting blocks
 * with an expected outline. The tests cover the block list, the block actions and dragging, first
 * for one person and then with a colleague who edits the same text. `outlineOf` gives one string
 * for each top-level block, such as `quote(one)`, and marks the caret with "|" if asked. The chip
 * moves to its block with a delay, so tests wait with `expectChipBeside` before they press or drag
 * it.
 */
import type { Editor } from '@tiptap/core';
import { NodeRangeSelection } from '@tiptap/extension-node-range';
import { caretAfter, outlineOf, positionOf, selectWords } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { EXAMPLE_PICTURE } from '@velmora/test-kit/editor/example-bodies';
import { elementOf, type Target } from '@velmora/test-kit/element-of';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import { withMotion } from '@velmora/test-kit/with-motion';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { afterEach, describe, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

withMotion();

// The mouse keeps its position between tests, and would otherwise start the next one hovering over
// a block.
afterEach(() => userEvent.unhover(document.body));

const menu = (name: string) => page.getByRole('menu', { name });
/**
 * Matches only the start of the name, because a row can hold more than its title, such as the mark
 * of the current block. The name becomes a regular expression without escaping.
 */
const row = (name: string) => page.getByRole('menuitem', { name: new RegExp(`^${name}`) });
/**
 * Reads the titles once, without waiting, and gives an empty array if the menu is not there. Wrap
 * it in `expect.poll` where the list may still change.
 */
const titlesIn = (name: string) =>
  [...(menu(name).query()?.querySelectorAll('[role=menuitem] .block:first-child') ?? [])].map(
    (title) => title.textContent,
  );
const picked = () => document.querySelector('[data-picked] .block')?.textContent;
/**
 * Gives null, despite the `!`, when no chip is rendered. The read-only test relies on that.
 */
const chip = () => document.querySelector<HTMLElement>('[data-editor-line-handle]')!;
/**
 * The exact match keeps "three" from finding "threes".
 */
const line = (words: string) => page.getByText(words, { exact: true }).first();

/**
 * `offset` is how far the chip's top should be below the top of the block. With -20, a chip at 80
 * fits a block at 100, since 80 - 100 + 20 is 0.
 */
async function expectChipBeside(block: Target, offset = 0): Promise<void> {
  // The chip must be visible, have stopped moving and be within 6 px. Without the check for
  // animations, this could pass while the chip slides past the block, and the next click would
  // miss it.
  const isBeside = async () =>
    chip().checkVisibility({ visibilityProperty: true }) &&
    chip().parentElement!.getAnimations().length === 0 &&
    Math.abs(
      chip().getBoundingClientRect().top - (await elementOf(block)).getBoundingClientRect().top - offset,
    ) < 6;
  await expect.poll(isBeside).toBe(true);
}

/**
 * The wait between hovering and clicking matters: until the chip has arrived, a click would open
 * the menu of another block.
 */
async function pressChipOf(block: Target): Promise<void> {
  await userEvent.hover(block);
  await expectChipBeside(block);
  await userEvent.click(chip());
}

/** Selects the blocks at `depth` from the one with the text `first` to the one with `last`. */
function selectBlocks(editor: Editor, first: string, last: string, depth = 0): void {
  // `positionOf` gives the start of the text, so the + 1 puts the end of the range inside the last
  // block. At depth 0 the selection takes blocks of the document itself, at depth 1 the items of a
  // list.
  const { doc, tr } = editor.state;
  editor.view.dispatch(
    tr.setSelection(
      NodeRangeSelection.create(doc, positionOf(editor, first), positionOf(editor, last) + 1, depth),
    ),
  );
}

describe('the block list', () => {
  test('is filtered by the text after a "/", which is deleted when an item is chosen', async () => {
    const { editor } = await drawEditor();
    await userEvent.keyboard('/');
    await expect.poll(() => titlesIn('選擇區塊').length).toBe(16);
    await expect.element(row('文字').getByRole('img', { name: '目前的區塊' })).toBeVisible();

    // The focus stays in the editor, so the picked row has to be scrolled into view and named by
    // `aria-activedescendant`.
    await userEvent.keyboard('{ArrowUp}');
    await expect.poll(picked).toBe('網路書籤');
    await expect.element(row('網路書籤')).toBeInViewport({ ratio: 0.9 });
    expect(editor.view.dom.getAttribute('aria-activedescendant')).toBe(
      (await row('網路書籤').findElement()).id,
    );

    await userEvent.keyboard('zz');
    await expect.element(page.getByText('No block found')).toBeVisible();
    // Enter must do nothing while no item matches. If it added a line, the two Backspaces would
    // remove that line and one "z", and the query would be "zhead" instead of "head".
    await userEvent.keyboard('{Enter}{Backspace}{Backspace}head');
    await expect.poll(() => titlesIn('選擇區塊')).toEqual(['大標題', '中標題', '小標題', '目錄']);
    // Hovering picks the second row, and the arrow key goes on from there to the third, which is
    // the heading of level 3.
    await row('中標題').hover();
    await userEvent.keyboard('{ArrowDown}{Enter}tea');
    expect(outlineOf(editor, true)[0]).toBe('heading(tea|)');
    expect(editor.isActive('heading', { level: 3 })).toBe(true);
    await expect.element(menu('選擇區塊')).not.toBeInTheDocument();
    expect(editor.view.dom.hasAttribute('aria-controls')).toBe(false);
  });

  test("follows a composition, and a colleague's typing disturbs neither the list nor the composition", async () => {
    const { editor, colleague } = await drawWithColleague('<p>one</p><p>two</p>');
    caretAfter(editor, 'two');
    await userEvent.keyboard(' /');
    await compose('ㄅㄧㄠ');
    colleague.commands.insertContentAt(1, 'X');
    await expect.poll(() => editor.getText()).toContain('/ㄅㄧㄠ');
    // The unfinished letters do not filter the list, so it still has its 16 rows. It is filtered
    // once the composition has ended.
    expect(titlesIn('選擇區塊')).toHaveLength(16);
    await compose('標題');
    await endComposing('標題');
    await expect.poll(() => titlesIn('選擇區塊')).toEqual(['大標題', '中標題', '小標題']);
    await expectAccessible();
    await row('大標題').click();
    // Only the slash and the query are deleted. The blank typed before them stays, as in "two ".
    expect(outlineOf(editor).slice(0, 2)).toEqual(['Xone', 'heading(two )']);
  });

  // A blank and a slash do open the list in a plain paragraph, so the last two cases depend only
  // on the block around the caret.
  test.each([
    ['after a letter', '<p>one</p>', '/'],
    ['after a line break', '<p>one</p>', '{Shift>}{Enter}{/Shift}/'],
    ['after a second slash', '<p>one</p>', ' //'],
    ['after a blank in the query', '<p>one</p>', ' /a '],
    ['in code', '<pre><code>one</code></pre>', ' /'],
    ['in a table', '<table><tr><td>one</td></tr></table>', ' /'],
  ])('is not open %s', async (_, content, keys) => {
    const { editor } = await drawEditor({ content });
    caretAfter(editor, 'one');
    await userEvent.keyboard(keys);
    // Shows that the slash was typed, so that the test cannot pass just because the keys missed
    // the editor.
    expect(editor.getText()).toContain('/');
    expect(editor.view.dom.hasAttribute('aria-controls')).toBe(false);
  });

  test('opens from the "+", runs a host\'s item, and disappears with the button when the body becomes read-only', async () => {
    const extra = { key: 'page', title: '新的頁面', hint: '', icon: 'page', keywords: [] } as const;
    const { editor, redraw } = await drawEditor({
      content: '<p>one</p><p></p>',
      extraSlashItems: [{ ...extra, run: (context) => void context.editor.commands.insertContent('child') }],
    });
    // The second block is empty, so its chip is the "+" and not the grip.
    await pressChipOf(editor.view.dom.children[1]!);
    expect(chip().ariaLabel).toBe('新增區塊');
    await row('新的頁面').click();
    expect(outlineOf(editor, true)).toEqual(['one', 'child|']);

    await userEvent.keyboard(' /');
    await expect.element(menu('選擇區塊')).toBeVisible();
    await redraw({ editable: false });
    await expect.element(menu('選擇區塊')).not.toBeInTheDocument();
    expect(chip()).toBeNull();
  });
});

describe('the block actions', () => {
  test('duplicate, change and delete the block beside the grip', async () => {
    const { editor } = await drawEditor({
      content: '<p>one</p><ul><li>two<ul><li>three</li><li>four</li></ul></li></ul><p>end</p>',
    });
    await pressChipOf(line('one'));
    // The right button must leave both the block and the menu as they are, as the next line still
    // uses the open menu.
    await row('刪除').click({ button: 'right' });
    await row('複製').click();
    // The second block is now the copy of "one". It becomes the quote, and the original stays a
    // paragraph.
    await pressChipOf(editor.view.dom.children[1]!);
    await row('變更區塊').hover();
    await row('引用區塊').click();
    await pressChipOf(line('three'));
    await row('刪除').click();
    expect(outlineOf(editor)).toEqual(['one', 'quote(one)', 'ul(two, ul(four))', 'end']);
    expect(editor.view.hasFocus()).toBe(true);
  });

  test('apply to a picture even if the pointer is on its lower half, and to a table as a whole', async () => {
    const { editor } = await drawEditor({
      content: `<p>one</p><img src="${EXAMPLE_PICTURE}" width="300"><hr><table><tr><td>a</td></tr><tr><td>b</td></tr></table><p>end</p>`,
    });
    const [, picture, , table] = editor.view.dom.children;
    // Until the picture has loaded, it may be too low for the point at 120 px, and the pointer
    // would be on another block.
    await expect.poll(() => picture!.clientHeight).toBeGreaterThan(130);
    await userEvent.hover(picture!, { position: { x: 40, y: 120 } });
    await expectChipBeside(picture!);
    await userEvent.click(chip());
    await row('刪除').click();
    await userEvent.hover(line('b'));
    // The pointer is in the second row of the table, but the chip belongs to the whole table and
    // stands 20 px above its top.
    await expectChipBeside(table!, -20);
    await userEvent.click(chip());
    await row('刪除').click();
    expect(outlineOf(editor)).toEqual(['one', 'horizontalRule', 'end']);
  });

  test('apply to all selected blocks, and the grip stays beside the first one', async () => {
    const { editor } = await drawEditor({ content: '<p>one</p><p>two</p><p>three</p><p>end</p>' });
    selectBlocks(editor, 'two', 'three');
    // The pointer is on a block outside the selection, and the chip still goes to the first
    // selected one.
    await userEvent.hover(line('end'));
    await expectChipBeside(line('two'));
    await userEvent.click(chip());
    await row('變更區塊').hover();
    await expect.poll(() => titlesIn('變更區塊').length).toBe(9);
    // Moving to another row of the menu closes the submenu, though not at once, so the check
    // waits.
    await row('複製').hover();
    await expect.element(menu('變更區塊')).not.toBeInTheDocument();
    await row('變更區塊').hover();
    await row('中標題').click();
    expect(outlineOf(editor)).toEqual(['one', 'heading(two)', 'heading(three)', 'end']);
  });

  test('each Escape closes a menu and leaves the dialog around the editor open', async () => {
    const closed: string[] = [];
    const { editor } = await drawEditor({ content: '<p>one</p>' }, (body) => (
      <ModalShell title="資料" onClose={() => closed.push('dialog')}>
        {body}
      </ModalShell>
    ));
    await pressChipOf(line('one'));
    await row('變更區塊').hover();
    await expect.element(menu('變更區塊')).toBeVisible();
    // The blank and the slash reach the text only if the first Escape has left the focus in the
    // editor.
    await userEvent.keyboard('{Escape} /');
    await expect.element(menu('操作區塊')).not.toBeInTheDocument();
    await expect.element(menu('選擇區塊')).toBeVisible();
    await userEvent.keyboard('{Escape}');
    await expect.element(menu('選擇區塊')).not.toBeInTheDocument();
    // Escape closes the list but keeps the typed slash as text. `closed` stays empty because
    // neither Escape reached the dialog.
    expect([outlineOf(editor), closed]).toEqual([['one /'], []]);
  });
});

describe('the "+" and the grip', () => {
  // A depth of null selects nothing, so only the block beside the chip is dragged.
  test.each([
    ['its block', '<p>one</p><p>two</p><p>end</p>', null, ['two', 'end', 'one']],
    ['selected blocks', '<p>one</p><p>two</p><p>end</p>', 0, ['end', 'one', 'two']],
    ['selected list items', '<ul><li>one</li><li>two</li><li>end</li></ul>', 1, ['ul(end; one; two)', '']],
  ])('drag %s', async (_, content, depth, expected) => {
    const { editor } = await drawEditor({ content });
    if (depth !== null) selectBlocks(editor, 'one', 'two', depth);
    await userEvent.hover(line('one'));
    await expectChipBeside(line('one'));
    // The point is 24 px below the top of the line, so the blocks land after "end" and not before
    // it.
    await userEvent.dragAndDrop(chip(), line('end'), { targetPosition: { x: 200, y: 24 } });
    await expect.poll(() => outlineOf(editor)).toEqual(expected);
    await userEvent.keyboard('!');
    // The next letter is added to the dropped blocks, and replaces none of them.
    expect(outlineOf(editor).map((each) => each.replace('!', ''))).toEqual(expected);
  });

  test('follow the caret on a touch screen, and stay beside a list item while its text is typed', async () => {
    // Reports a touch screen and never a change. The chip then has to find its block without
    // hovering.
    const pointerKind = { isTouch: () => true, onChange: () => () => {}, dispose() {} };
    const { editor } = await drawEditor({
      content: '<p>one</p><ul><li>two</li><li>three</li></ul><p></p>',
      pointerKind,
    });
    await expectChipBeside(line('one'));
    caretAfter(editor, 'three');
    await expectChipBeside(line('three'));
    await userEvent.keyboard('s');
    await expectChipBeside(line('threes'));
    await userEvent.click(chip());
    await row('刪除').click();
    expect(outlineOf(editor)).toEqual(['one', 'ul(two)', '']);
  });
});

describe('when a colleague types', () => {
  // The dragged block must be the current one and not a copy from the start of the drag. In the
  // first case "one" becomes "Xone" and moves down below "new" during the drag, and still "Xone"
  // lands after "end" with nothing left behind.
  test.each([
    ['a block', '<p>one</p><p>two</p><p>end</p>', null, ['new', 'two', 'end', 'Xone']],
    ['selected blocks', '<p>one</p><p>two</p><p>end</p>', 0, ['new', 'end', 'Xone', 'two']],
    ['a list item', '<ul><li>one</li><li>two</li><li>end</li></ul>', null, ['new', 'ul(two; end; Xone)', '']],
    ['selected items', '<ul><li>one</li><li>two</li><li>end</li></ul>', 1, ['new', 'ul(end; Xone; two)', '']],
  ])('%s can still be dragged', async (_, html, depth, expected) => {
    const { editor, colleague } = await drawWithColleague(html);
    if (depth !== null) selectBlocks(editor, 'one', 'two', depth);
    await userEvent.hover(line('one'));
    await expectChipBeside(line('one'));
    const mouse = await pickUp(chip());
    // The drag starts with this movement, so the colleague's two changes below fall in the middle
    // of it.
    await mouse.moveTo(line('two'));
    colleague.commands.insertContentAt(positionOf(colleague, 'one'), 'X');
    colleague.commands.insertContentAt(0, '<p>new</p>');
    await mouse.moveTo(line('end'), 0.9);
    await mouse.release();
    await expect.poll(() => outlineOf(editor)).toEqual(expected);
    // Both editors must end up with the same text, or the drop was not shared correctly.
    expect(outlineOf(colleague)).toEqual(outlineOf(editor));
  });

  test('a line that the colleague adds below dragged blocks stays in its place', async () => {
    const { editor, colleague } = await drawWithColleague('<p>one</p><p>two</p><p>end</p>');
    selectBlocks(editor, 'one', 'two');
    await userEvent.hover(line('one'));
    await expectChipBeside(line('one'));
    const mouse = await pickUp(chip());
    await mouse.moveTo(line('two'));
    caretAfter(colleague, 'two');
    // The new line begins exactly where the dragged blocks end. It must not be carried along, so
    // it stays above "end" while "one" and "two" move below it.
    colleague.chain().splitBlock().insertContent('new').run();
    await mouse.moveTo(line('end'), 0.9);
    await mouse.release();
    await expect.poll(() => outlineOf(editor)).toEqual(['new', 'end', 'one', 'two']);
  });

  test('selected text can still be dragged', async () => {
    const { editor, colleague } = await drawWithColleague('<p>begin carry</p><p>end</p>');
    selectWords(editor, 'carry');
    // The test's own mouse can drag elements, but not selected text.
    const dataTransfer = new DataTransfer();
    // Both events share one `dataTransfer`, as in a real drag, so the drop can read what the start
    // has written. The 4 px put the point inside the line and not on its edge.
    function send(type: string, words: string): void {
      const { left: clientX, top } = editor.view.coordsAtPos(positionOf(editor, words));
      const event = { dataTransfer, clientX, clientY: top + 4, bubbles: true, cancelable: true };
      editor.view.dom.dispatchEvent(new DragEvent(type, event));
    }
    send('dragstart', 'carry');
    // The X lands inside the dragged word, two letters in, and has to travel with it: "carry"
    // becomes "caXrry" and is dropped before "end".
    colleague.commands.insertContentAt(positionOf(colleague, 'carry') + 2, 'X');
    colleague.commands.insertContentAt(0, '<p>new</p>');
    send('drop', 'end');
    expect(outlineOf(editor)).toEqual(['new', 'begin ', 'caXrryend']);
  });

  test.each<[string, (colleague: Editor) => void, string[]]>([
    [
      'writes above and below it at once',
      (colleague) =>
        colleague
          .chain()
          .insertContentAt(positionOf(colleague, 'end'), 'X')
          .insertContentAt(0, '<p>new</p>')
          .run(),
      ['new', 'words', 'Xend', 'bookmark(https://a.example)', ''],
    ],
    ['deletes it', (colleague) => colleague.commands.deleteRange({ from: 0, to: 1 }), ['words', 'end']],
  ])('a card is dragged, and not the selected words, while the colleague %s', async (_, change, expected) => {
    // The words are selected before the card is picked up. If the drop used the old selection, or
    // fell back to it after the card is deleted, "words" would move. A card takes one position, so
    // deleting from 0 to 1 removes exactly the card.
    const { editor, colleague } = await drawWithColleague('<p>words</p><p>end</p>');
    colleague.commands.insertContentAt(0, {
      type: 'bookmark',
      attrs: { href: 'https://a.example', title: 'card' },
    });
    selectWords(editor, 'words');
    editor.view.focus();
    const mouse = await pickUp(line('card'));
    // ProseMirror selects the card if the first movement is larger than that of a hand.
    await mouse.moveTo(line('card'), 0.8);
    await mouse.moveTo(line('words'));
    change(colleague);
    // The pattern finds the line both as "end" and as "Xend".
    await mouse.moveTo(page.getByText(/end$/), 0.9);
    await mouse.release();
    // In the case of the deleted card the outline is already right before the drop, so the check
    // has to wait until the drag is over.
    await expect.poll(() => editor.view.dragging).toBeNull();
    expect(outlineOf(editor)).toEqual(expected);
  });

  test('the caret stays in its place if the drag of a picture is cancelled', async () => {
    const { editor } = await drawWithColleague(
      `<p>words</p><img src="${EXAMPLE_PICTURE}" alt="hills" width="300"><p>end</p>`,
    );
    const picture = page.getByRole('img', { name: 'hills' });
    await expect.poll(() => picture.element().clientHeight).toBeGreaterThan(130);
    caretAfter(editor, 'words');
    const mouse = await pickUp(picture);
    await mouse.moveTo(picture, 0.6);
    await mouse.moveTo(line('end'));
    await userEvent.keyboard('{Escape}');
    await mouse.release();
    await expect.poll(() => editor.view.dragging).toBeNull();
    // Shows where the caret is: it takes the "s" of "words". If the picture were still selected,
    // it would be deleted instead.
    await userEvent.keyboard('{Backspace}');
    expect(outlineOf(editor)).toEqual(['word', `image(${EXAMPLE_PICTURE})`, 'end']);
  });

  test('a selected card that the colleague deletes does not hand its selection to the card below it', async () => {
    const { editor, colleague } = await drawWithColleague('<p>words</p>');
    const card = (title: string) => ({
      type: 'bookmark',
      attrs: { href: `https://${title}.example`, title },
    });
    colleague.commands.insertContentAt(0, [card('a'), card('b')]);
    editor.commands.setNodeSelection(0);
    editor.view.focus();
    // Card "b" moves up to position 0, where "a" was selected. A selection kept by its number
    // alone would now hold "b", and the Delete key would remove it.
    colleague.commands.deleteRange({ from: 0, to: 1 });
    await userEvent.keyboard('{Delete}');
    expect(outlineOf(editor)[0]).toBe('bookmark(https://b.example)');
  });

  test('a block that is deleted while it is being dragged stays deleted', async () => {
    const { editor, colleague } = await drawWithColleague('<p>one</p><p>two</p><p>end</p>');
    await userEvent.hover(line('one'));
    await expectChipBeside(line('one'));
    const mouse = await pickUp(chip());
    await mouse.moveTo(line('two'));
    // "one" takes 5 positions, three letters and the two edges of its paragraph, so this deletes
    // the whole dragged block.
    colleague.commands.deleteRange({ from: 0, to: 5 });
    await mouse.moveTo(line('end'), 0.9);
    await mouse.release();
    await expect.poll(() => editor.view.dragging).toBeNull();
    expect(outlineOf(editor)).toEqual(['two', 'end']);
  });

  test('the selected item of the block list is kept, and the list does not open again', async () => {
    const { editor, colleague } = await drawWithColleague('<p>one</p><p>two</p>');
    caretAfter(editor, 'two');
    // Escape closes the list and leaves the slash. The colleague's change must not make the editor
    // look at that slash again and reopen the list.
    await userEvent.keyboard(' /{Escape}');
    colleague.commands.insertContentAt(1, 'X');
    expect(editor.view.dom.hasAttribute('aria-controls')).toBe(false);

    // Typing a new slash opens the list again. The colleague then moves the line down and adds to
    // it, and Enter must still run the picked item on that line and remove only the slash.
    await userEvent.keyboard('{Backspace}/{ArrowDown}{ArrowDown}{ArrowDown}{ArrowDown}');
    colleague.commands.insertContentAt(0, '<p>new</p>');
    colleague.commands.insertContentAt(positionOf(colleague, 'two'), 'Y');
    await userEvent.keyboard('{Enter}');
    expect(outlineOf(editor).slice(0, 3)).toEqual(['new', 'Xone', 'quote(Ytwo )']);
  });

  test('the block actions stay on their block until it is deleted', async () => {
    const { editor, colleague } = await drawWithColleague(
      '<p>one</p><ul><li>two</li><li>three</li></ul><p>end</p>',
    );
    await pressChipOf(line('three'));
    colleague.commands.insertContentAt(0, '<p>new</p>');
    colleague.commands.insertContentAt(positionOf(colleague, 'three'), 'X');
    // The menu is open meanwhile, and the chip follows its item although the item's position and
    // text have changed.
    await expectChipBeside(line('Xthree'));
    await row('刪除').click();
    expect(outlineOf(editor)).toEqual(['new', 'one', 'ul(two)', 'end']);

    await pressChipOf(line('one'));
    await expect.element(menu('操作區塊')).toBeVisible();
    // "new" fills the positions 0 to 5, so 5 to 10 is the paragraph "one", whose menu is open. The
    // menu has to close by itself, as it has no block left.
    colleague.commands.deleteRange({ from: 5, to: 10 });
    await expect.element(menu('操作區塊')).not.toBeInTheDocument();
  });
});
