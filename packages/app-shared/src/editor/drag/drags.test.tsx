/*
 * Drives the selecting and moving of blocks in a browser, and compares the outline or the selected
 * text afterwards. The mouse tests press beside a row, drag to another and release. The touch
 * tests work at two levels: most call the press or the drop directly, with timers moved by hand,
 * and the last one sends touch events through the browser's debugging protocol to the grip itself.
 * Several tests change the document in the middle of a gesture, because stored positions must move
 * along with the text.
 */
import type { Editor } from '@tiptap/core';
import { selectedBlocksRange } from '@velmora/editor/content-editor/block-selection';
import { beginTouchPress, TOUCH_DRAG_HOLD_MS } from '@velmora/editor/content-editor/drag/touch-block-drag';
import { touchBlockDrop } from '@velmora/editor/content-editor/drag/touch-block-drop';
import { dragBox, mouse, rowOf } from '@velmora/test-kit/editor/drag-box';
import { caretAfter, outlineOf, positionOf } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, onTestFinished, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';

withMotion();

const LINES = '<p>一號</p><p>二號</p><p>三號</p><p>四號</p>';
const SHIFT = 8;

/**
 * Sends a touch at a point given in the coordinates of the test frame. The protocol counts from
 * the outer page, where the frame may be shifted and scaled: with a frame at left 100 that is 600
 * wide for an innerWidth of 1200, x = 300 becomes 100 + 300 * 0.5 = 250. Without a point the list
 * of touches is empty, as a touchEnd requires.
 */
async function finger(type: 'touchStart' | 'touchMove' | 'touchEnd', point?: { x: number; y: number }) {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const touchPoints = point ? [{ x: frame.left + point.x * scale, y: frame.top + point.y * scale }] : [];
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
}

/**
 * Passes on the empty result of selectedBlocksRange if no whole blocks are selected, so a plain
 * text selection never looks like picked blocks.
 */
function selectedBlocksText({ state }: Editor) {
  const blocks = selectedBlocksRange(state.selection);
  return blocks && state.doc.textBetween(blocks.from, blocks.to, ' ');
}

test('dragging beside the text selects whole blocks, and Shift extends the selection from an anchor that moves with the text', async () => {
  const { editor } = await drawEditor({ content: LINES });
  // The button stays down until release is called, so that the box can be observed in between.
  const release = await dragBox(editor, '二號', '三號');
  await expect.poll(() => document.querySelector('[data-editor-drag-box]')).not.toBeNull();
  await release();
  await expect.poll(() => document.querySelector('[data-editor-drag-box]')).toBeNull();
  expect(selectedBlocksText(editor)).toBe('二號 三號');

  // The five characters push 二號 from position 4 to 9. An anchor left at 4 would now lie in the
  // first line, and the next drag would select that line too.
  editor.view.dispatch(editor.state.tr.insertText('同事寫的字', 1));
  await (
    await dragBox(editor, '四號', '四號', SHIFT)
  )();
  await expect.poll(() => selectedBlocksText(editor)).toBe('二號 三號 四號');
});

test('blocks can also be selected from the free space beside the column of a page', async () => {
  const { editor } = await drawEditor({ content: LINES }, (drawn) => (
    <div className="px-24 py-4">
      <div className="contents">{drawn}</div>
    </div>
  ));
  // The row gives the height of the press, while x is replaced by a point in the padding beside
  // the column.
  await mouse('mousePressed', { ...rowOf(editor, '二號'), x: 30 });
  await mouse('mouseMoved', rowOf(editor, '三號'));
  await mouse('mouseReleased', rowOf(editor, '三號'));
  await expect.poll(() => selectedBlocksText(editor)).toBe('二號 三號');
});

test('a selection that is dragged beside the text includes whole tables, Escape restores the caret, and a click only moves it', async () => {
  const { editor } = await drawEditor({
    content: '<p>一號</p><table><tr><td>甲</td></tr><tr><td>乙</td></tr></table><p>四號</p>',
  });
  caretAfter(editor, '四');
  const release = await dragBox(editor, '一號', '甲');
  // The drag ends at the first row of the table, yet 乙 in the second row is selected as well,
  // because a table is taken as a whole.
  await expect.poll(() => selectedBlocksText(editor)).toBe('一號 甲 乙');
  // Escape comes while the button is still down, so the release that follows must not bring the
  // selection back.
  await userEvent.keyboard('{Escape}');
  await release();
  expect(outlineOf(editor, true).at(-1)).toBe('四|號');

  await mouse('mousePressed', rowOf(editor, '一號'));
  await mouse('mouseReleased', rowOf(editor, '一號'));
  // The caret may land on either side of the first character, and both count as being in the
  // clicked line.
  await expect.poll(() => outlineOf(editor, true)[0]).toMatch(/^(\|一號|一\|號)$/);
});

test('a click beside a row of a table moves the caret into its first cell', async () => {
  const { editor } = await drawEditor({
    content: '<table><tr><td>甲</td><td>乙</td></tr></table><p>下面</p>',
  });
  caretAfter(editor, '下');
  await mouse('mousePressed', rowOf(editor, '甲'));
  await mouse('mouseReleased', rowOf(editor, '甲'));
  await expect.poll(() => outlineOf(editor, true)[0]).toMatch(/^table\(row\((\|甲|甲\|); 乙\)\)$/);
});

/**
 * Begins a touch on the second line and leaves it to the test when the hold time passes.
 */
async function holdSecondLine() {
  const { editor } = await drawEditor({ content: LINES });
  const timers = createHandTimers();
  // One step before the text is the start of its paragraph. The opening, two characters and the
  // closing take four positions, so the carried range is 4 to 8.
  const from = positionOf(editor, '二號') - 1;
  const start = rowOf(editor, '二號');
  const press = beginTouchPress({
    editor,
    timers,
    start,
    carried: { from, to: from + 4 },
    host: document.body,
    drawLine() {},
    onEnd() {},
  });
  // Ends the press even if an assertion fails halfway through the test.
  onTestFinished(press.end);
  return { editor, press, start, hold: () => timers.pass(TOUCH_DRAG_HOLD_MS) };
}

test('a block can be dragged by touch while somebody writes above it', async () => {
  const { editor, press, hold } = await holdSecondLine();
  await hold();
  // Four characters enter the first line, so the carried block moves from 4 to 8 on to 8 to 12
  // before it is dropped.
  editor.view.dispatch(editor.state.tr.insertText('XXXX', 1));
  press.release(rowOf(editor, '四號', 'end'));
  expect(outlineOf(editor)).toEqual(['XXXX一號', '三號', '四號', '二號']);
});

test('a list whose only item is dragged away by touch disappears', async () => {
  const { editor } = await drawEditor({ content: '<ul><li>一號</li></ul><p>二號</p><p>三號</p>' });
  // Two steps before the text is the start of the list item, which is six long: two openings, two
  // characters and two closings. Taking only the item must still remove the list that it leaves
  // empty.
  const from = positionOf(editor, '一號') - 2;
  editor.view.dispatch(touchBlockDrop(editor.state, { from, to: from + 6 }, positionOf(editor, '三號'))!);
  expect(outlineOf(editor)).toEqual(['二號', 'ul(一號)', '三號']);
});

test('a touch that moves too early, or whose block is merged into another, moves nothing', async () => {
  const early = await holdSecondLine();
  // The finger moves before the hold time is over, so letting that time pass afterwards starts no
  // drag.
  early.press.move({ x: early.start.x, y: early.start.y + 11 });
  await early.hold();
  expect(early.press.isDragging()).toBe(false);

  const { editor, press, hold } = await holdSecondLine();
  await hold();
  // Position 4 is the border between the first two lines. Joining them there leaves no separate
  // block to carry, and the release must then change nothing more.
  editor.view.dispatch(editor.state.tr.join(4));
  press.release(rowOf(editor, '四號', 'end'));
  expect(outlineOf(editor)).toEqual(['一號二號', '三號', '四號']);
});

test('a long touch on the grip drags its block, scrolls at the edge, and opens no menu', async () => {
  const content = LINES + '<p>其他</p>'.repeat(20);
  const { editor } = await drawEditor({ content }, (drawn) => (
    <div data-test="pane" className="h-72 w-160 overflow-y-auto p-12">
      {drawn}
    </div>
  ));
  const pane = await page.getByTestId('pane').findElement();
  const chip = page.getByRole('button', { name: '操作區塊' });
  onTestFinished(() => userEvent.unhover(document.body));
  caretAfter(editor, '二');
  await userEvent.hover(page.getByText('二號'));
  await expect.element(chip).toBeVisible();
  // The grip must have stopped moving before its place is measured for the touch.
  await expect.poll(() => chip.element().parentElement!.getAnimations()).toEqual([]);
  const { left, top } = (await chip.findElement()).getBoundingClientRect();

  // Once the long touch has become a drag, the page must not scroll.
  await finger('touchStart', { x: left + 12, y: top + 12 });
  // dispatchEvent returns false once a listener has prevented the default, which shows that the
  // hold has turned into a drag.
  await expect
    .poll(() => chip.element().dispatchEvent(new TouchEvent('touchmove', { cancelable: true })))
    .toBe(false);
  await finger('touchMove', { x: 200, y: pane.getBoundingClientRect().bottom - 30 });
  await expect.poll(() => pane.scrollTop).toBeGreaterThan(0);
  // Back near the middle of the pane, the finger no longer asks for scrolling. The frame awaited
  // next lets a step already under way finish before scrollTop is reset and the target row is
  // measured.
  await finger('touchMove', { x: 200, y: pane.getBoundingClientRect().top + 140 });
  await new Promise(requestAnimationFrame);
  pane.scrollTop = 0;
  await finger('touchMove', rowOf(editor, '四號', 'end'));
  await expect.poll(() => document.querySelector('[data-editor-touch-drop-line]')).not.toBeNull();
  await finger('touchEnd');

  await expect.poll(() => outlineOf(editor).slice(0, 4)).toEqual(['一號', '三號', '四號', '二號']);
  expect(page.getByRole('menu').query()).toBeNull();
});
