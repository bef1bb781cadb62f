/*
 * Tests where the caret or the selection stands after a change, since a wrong place makes the next
 * key replace or misplace something. Most tests change a body, type a character and compare the
 * outline of the result. Some run with a colleague in the same document, where undo must work as
 * it does alone. The tests with an input method compose a word in several steps, so that the
 * document can change between the first step and the last.
 */
import type { Editor } from '@tiptap/core';
import { NodeRangeSelection } from '@tiptap/extension-node-range';
import { deleteBlockAt } from '@velmora/editor/content-editor/block-commands';
import { runTableCommand } from '@velmora/editor/content-editor/table-commands';
import { PageLink } from '@velmora/editor/page-links/page-link-node';
import { caretAfter, outlineOf, positionOf, selectWords } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { drawWithColleague } from '@velmora/test-kit/editor/draw-with-colleague';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { compose, endComposing, pressKeyOfInputMethod } from '@velmora/test-kit/input-method';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

const press = userEvent.keyboard;
const UNDO = '{Control>}z{/Control}';
const REDO = '{Control>}y{/Control}';
const BODY =
  '<p>one</p><table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table><p>two</p><img src="/storage/1/p.png"><ul><li>three</li><li>four</li></ul><p><a data-document-page-link data-page-id="1"></a></p>';

/**
 * `positionOf` gives the place where the words start. One step back is the start of the paragraph,
 * and two steps back is the start of the cell, which a cell selection needs.
 */
const selectCells = (editor: Editor, first: string, last: string) =>
  editor.commands.setCellSelection({
    anchorCell: positionOf(editor, first) - 2,
    headCell: positionOf(editor, last) - 2,
  });

/**
 * Each act changes `BODY` in its own way. It may be asynchronous, so the caller has to wait for
 * it.
 */
const ACTS: Record<string, (editor: Editor) => unknown> = {
  'a merge of cells': (editor) => {
    selectCells(editor, 'a', 'b');
    runTableCommand(editor, 'mergeCells');
  },
  'deleting a row': (editor) => {
    selectCells(editor, 'a', 'b');
    runTableCommand(editor, 'deleteRow');
  },
  'deleting a column': (editor) => {
    caretAfter(editor, 'd');
    runTableCommand(editor, 'deleteColumn');
  },
  'deleting a table': (editor) => {
    caretAfter(editor, 'd');
    runTableCommand(editor, 'deleteTable');
  },
  'emptying cells': async (editor) => {
    selectCells(editor, 'a', 'd');
    await press('{Backspace}');
  },
  'deleting a picture': async (editor) => {
    // The sizes of the three blocks in front of the picture add up to its position.
    const at = editor.state.doc.children.slice(0, 3).reduce((sum, { nodeSize }) => sum + nodeSize, 0);
    editor.commands.setNodeSelection(at);
    await press('{Backspace}');
  },
  'deleting a block': (editor) => {
    // One step before the words is the start of the paragraph. Its size is 5: three letters, and
    // one each for its start and its end.
    const from = positionOf(editor, 'two') - 1;
    deleteBlockAt(editor, { from, to: from + 5 });
  },
  'pasting over lines': (editor) => {
    selectWords(editor, 'two', 'four');
    pasteInto(editor, { html: '<table><tr><td>x</td><td>y</td></tr></table>' });
  },
  'deleting everything': () => press('{Control>}a{/Control}{Backspace}'),
};

// Pairs each of the nine acts with both ways of editing, which makes 18 tests.
test.each(Object.keys(ACTS).flatMap((name) => [true, false].map((isLive) => ({ name, isLive }))))(
  'what is typed after the undo or the redo of $name replaces nothing, live: $isLive',
  async ({ name, isLive }) => {
    for (const keys of [UNDO, `${UNDO}${REDO}`]) {
      const { editor, screen } = isLive ? await drawWithColleague(BODY) : await drawEditor({ content: BODY });
      const before = outlineOf(editor);
      await ACTS[name]!(editor);
      const after = outlineOf(editor);
      // An act that changed nothing would let the checks below pass without testing anything.
      expect(after).not.toEqual(before);
      // The character is typed in the same run of keys as the undo, so there is no pause in which
      // a wrong selection could be corrected.
      await press(`${keys}!`);
      expect(outlineOf(editor).join()).toContain('!');
      // Without the typed character, the body must be exactly the one from before the act, or
      // after a redo the one from after it. A selection that was left over a block would have lost
      // that block here.
      expect(outlineOf(editor).map((line) => line.replace('!', ''))).toEqual(keys === UNDO ? before : after);
      await screen.unmount();
    }
  },
);

test.each([
  ['a table', '<table><tr><td>x</td><td>y</td></tr></table>'],
  ['lines', '<h2>x</h2><p>y</p><p>z</p>'],
])(
  'what is typed after the undo of %s that split a line stands where the paste began',
  async (_name, html) => {
    const { editor } = await drawWithColleague('<p>one two</p><p>three</p>');
    // The caret stands inside the line, so the paste splits it. The undo has to join both halves
    // and put the caret back between them.
    caretAfter(editor, 'one ');
    pasteInto(editor, { html });
    await press(`${UNDO}!`);
    expect(outlineOf(editor)).toEqual(['one !two', 'three']);
  },
);

test('words stay selected when their format is undone', async () => {
  const { editor } = await drawWithColleague(BODY);
  selectWords(editor, 'one');
  // The italic key comes after the undo and formats what is still selected. Just the word may
  // become italic, and nothing of the bold format may remain.
  await press(`{Control>}b{/Control}${UNDO}{Control>}i{/Control}`);
  expect(editor.getHTML()).toContain('<p><em>one</em></p>');
});

test('cells that were emptied stay selected, and take what is pasted then', async () => {
  const { editor } = await drawEditor({ content: BODY });
  selectCells(editor, 'a', 'b');
  await press('{Backspace}');
  pasteInto(editor, { html: '<table><tr><td>x</td><td>y</td></tr></table>' });
  expect(outlineOf(editor)[1]).toBe('table(row(x; y); row(c; d))');
});

test.each([
  ['a picture', 'image(/storage/1/p.png) 茶 茶 x'],
  ['the link to a page', '↵茶茶x'],
  ['a whole table', 'table(row(a; b); row(c; dx茶茶))'],
])('what is typed while %s is selected goes behind it, also with an input method', async (what, expected) => {
  const { editor } = await drawEditor({ content: BODY, extraExtensions: [PageLink] });
  // Three ways of typing are tried in turn on the same body, and the node is selected again before
  // each. Behind a picture, each text gets its own line right below it, so the newest stands
  // first: `茶 茶 x`. In a table, the texts line up at the end of the last cell.
  for (const type of [() => press('x'), () => press('茶'), composeTea]) {
    const place = { 'a picture': 'image', 'a whole table': 'table' }[what] ?? 'pageLink';
    editor.state.doc.descendants(({ type: { name } }, pos) => {
      if (name === place) editor.commands.setNodeSelection(pos);
    });
    await type();
  }
  await expect.poll(() => outlineOf(editor).join(' ')).toContain(expected);
});

test.each([
  ['a key', () => press('茶')],
  [
    'an input method',
    async () => {
      await pressKeyOfInputMethod();
      await composeTea();
    },
  ],
])(
  'what %s types over selected cells replaces the words of the first one, and one undo restores them',
  async (_name, typeTea) => {
    const { editor } = await drawWithColleague(BODY);
    const before = outlineOf(editor);
    selectCells(editor, 'a', 'b');
    await typeTea();
    await expect.poll(() => outlineOf(editor)[1]).toBe('table(row(茶; b); row(c; d))');
    await press(UNDO);
    expect(outlineOf(editor)).toEqual(before);
  },
);

// The positions 5 to 11 cover the second paragraph, which takes 5 to 10, and the picture, which
// takes 10 to 11. The colleague's line arrives while the word is still being composed, so the end
// of the composition must not replace more than those blocks.
test('the composed word that replaces selected blocks leaves what a colleague has added behind them meanwhile', async () => {
  const { editor, colleague } = await drawWithColleague(
    '<p>one</p><p>two</p><img src="/storage/1/p.png"><p>three</p>',
  );
  editor.view.dispatch(editor.state.tr.setSelection(NodeRangeSelection.create(editor.state.doc, 5, 11)));
  await compose('ㄔ');
  colleague.commands.insertContentAt(positionOf(colleague, 'three') - 1, '<p>theirs</p>');
  await endComposing('茶');
  await expect.poll(() => outlineOf(editor).join()).not.toContain('image');
  expect(outlineOf(editor)).toEqual(['one', '茶', 'theirs', 'three']);
});

/**
 * Goes through two unfinished states before the final character, as a real input method does.
 */
async function composeTea() {
  await compose('ㄔ');
  await compose('ㄔㄚ');
  await endComposing('茶');
}
