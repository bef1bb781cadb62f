/*
 * Drives an editor in a real browser with keys, input-method events and direct commands, then
 * compares the body with an expected outline. `drawEditor` mounts the editor, helpers such as
 * `caretAfter` and `selectWords` set the selection, and `outlineOf` turns the document into one
 * string for each top-level block. In these strings `|` is the caret, `;` parts siblings, and a
 * comma sets off a list nested in an item. The tests about scrolling, links, text direction and
 * table buttons also read the DOM, where the outline says too little.
 */
import { NodeRangeSelection } from '@tiptap/extension-node-range';
import { NodeSelection } from '@tiptap/pm/state';
import {
  deleteBlockAt,
  duplicateBlockAt,
  handleIconFor,
} from '@velmora/editor/content-editor/block-commands';
import { hasSelectedBlocks } from '@velmora/editor/content-editor/block-selection';
import { edgeScroll } from '@velmora/editor/content-editor/edge-scroll';
import { hasTextToFormat, runFormat } from '@velmora/editor/content-editor/format-commands';
import { openLink, removeLinkAt, setLinkUrlAt } from '@velmora/editor/content-editor/link-commands';
import { linkAnchorFrom, scrollMovesLink } from '@velmora/editor/content-editor/link-hover';
import {
  activeBlockKey,
  BASE_SLASH_ITEMS,
  type SlashContext,
} from '@velmora/editor/content-editor/slash-items';
import { tableControlsPlace } from '@velmora/editor/content-editor/table-commands';
import {
  caretAfter,
  caretBefore,
  outlineOf,
  positionOf,
  selectWords,
} from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

const press = userEvent.keyboard;
const SELECT_ALL = '{Control>}a{/Control}';
const SHIFT_TAB = '{Shift>}{Tab}{/Shift}';
/**
 * In the key syntax of `userEvent`, `[[` types one literal `[`, so this types `[] `, the shortcut
 * for a to-do item.
 */
const BOX = '[[] ';
const TABLE = '<table><tr><td>a</td><td>b</td></tr><tr><td>c</td><td>d</td></tr></table>';

// In the first row, `* ` starts a bullet list at `a`, Enter and Tab make a nested item, and `[] `
// turns only that inner list into a to-do list. In the row with `7. 15. `, the first number starts
// a list, but the second stays text because the caret is already in an item. `2026. ` starts no
// list at all.
test.each([
  [`* a{Enter}{Tab}${BOX}b{Enter}{Tab}1. c`, 'ul(a, checks(b, ol(c|)))'],
  [`1. a{Enter}{Tab}* b{Enter}{Tab}${BOX}c{Enter}d{Tab}`, 'ol(a, ul(b, checks(c, checks(d|))))'],
  [`1. a{Enter}{Tab}* b{Enter}{Tab}${BOX}c{Enter}d{Tab}${SHIFT_TAB}`, 'ol(a, ul(b, checks(c; d|)))'],
  // The first item of the inner list cannot be indented further, and the outer item must not move instead.
  [`${BOX}a{Enter}b{Enter}{Tab}* c{Tab}`, 'checks(a; b, ul(c|))'],
  ['* a{Enter}* b', 'ul(a; b|)'],
  ['1. a{Enter}2. b', 'ol(a; b|)'],
  ['7. 15. 週三', 'ol(15. 週三|)'],
  ['2026. 好年', '2026. 好年|'],
  [`${BOX}a{Enter}{Enter}${BOX}b`, 'checks(a; b|)'],
])('typing %s gives %s', async (keys, expected) => {
  const { editor } = await drawEditor();
  await press(keys);
  // Empty strings are filtered out, so an empty paragraph that stands after a list does not count
  // as a difference.
  expect(outlineOf(editor, true).filter(Boolean)).toEqual([expected]);
});

test('changing the kind of a list affects only the selected items', async () => {
  const { editor } = await drawEditor({
    content: '<ul><li>a<ol><li>b</li><li>c</li><li>d</li><li>e</li></ol></li></ul>',
  });
  // The selection covers the middle of `b; c; d; e`, so the numbered list must split into three:
  // `ol(b)`, `checks(c; d)` and `ol(e)`.
  selectWords(editor, 'c', 'd');
  runFormat(editor, 'taskList', async () => null);
  expect(outlineOf(editor)[0]).toBe('ul(a, ol(b), checks(c; d), ol(e))');
  // The selection must survive the change and still begin at `c`, because the next command works
  // on it without selecting again.
  expect([activeBlockKey(BASE_SLASH_ITEMS, editor), getSelection()?.toString().trim()[0]]).toEqual([
    'checklist',
    'c',
  ]);
  // Changing the two items back must also join them with the lists before and after, or three
  // numbered lists would remain, each with its own count.
  runFormat(editor, 'orderedList', async () => null);
  expect(outlineOf(editor)[0]).toBe('ul(a, ol(b; c; d; e))');
});

// A selection that leaves the list takes the whole list into the quote: from `b` to `c`, the item
// `a` is quoted too. A selection inside the list takes only its own items, so `b` alone splits the
// list into `ul(a)` and `quote(ul(b))`.
test.each([
  ['b', 'c', 'quote(ul(a; b); c) / d'],
  ['b', 'd', 'quote(ul(a; b); c; d)'],
  ['a', 'b', 'quote(ul(a; b)) / c / d'],
  ['b', 'b', 'ul(a) / quote(ul(b)) / c / d'],
])(
  'the text from %s to %s can be quoted, also if it begins in a list and ends below',
  async (from, to, expected) => {
    const { editor } = await drawEditor({ content: '<ul><li>a</li><li>b</li></ul><p>c</p><p>d</p>' });
    selectWords(editor, from, to);
    // The context holds nothing but the editor, so the cast hides that an item which reads another
    // part of it would fail here.
    BASE_SLASH_ITEMS.find(({ key }) => key === 'quote')!.run({ editor } as SlashContext);
    expect(outlineOf(editor).filter(Boolean).join(' / ')).toBe(expected);
  },
);

// The last column is the item that counts as active afterwards. A divider and a table of contents
// cannot hold the caret, so it goes into a paragraph after them, which is `text`. The new table
// has three rows of three cells, with the caret in the first cell, where the active item is `text`
// as well.
test.each([
  ['h2', 'heading(|)', 'h2'],
  ['quote', 'quote(|)', 'quote'],
  ['bulletList', 'ul(|)', 'bulletList'],
  ['orderedList', 'ol(|)', 'orderedList'],
  ['checklist', 'checks(|)', 'checklist'],
  ['code', 'codeBlock(|)', 'code'],
  ['divider', 'horizontalRule |', 'text'],
  ['toc', 'tableOfContents |', 'text'],
  ['table', 'table(row(|; ; ); row(; ; ); row(; ; ))', 'text'],
])('the item %s creates its block with the caret in it or after it', async (key, expected, active) => {
  const { editor } = await drawEditor();
  BASE_SLASH_ITEMS.find((item) => item.key === key)!.run({ editor } as SlashContext);
  expect([outlineOf(editor, true).join(' ').trim(), activeBlockKey(BASE_SLASH_ITEMS, editor)]).toEqual([
    expected,
    active,
  ]);
});

test.each(['divider', 'toc'])('what is typed after the item %s stands above the list below', async (key) => {
  const { editor } = await drawEditor({ content: '<p></p><ul><li>a</li></ul>' });
  // The caret has to be in the empty paragraph, since the item is inserted where the caret is.
  editor.commands.focus('start');
  BASE_SLASH_ITEMS.find((item) => item.key === key)!.run({ editor } as SlashContext);
  await press('x');
  // Index 0 is the inserted block itself. The `x` must be in a paragraph of its own at index 1,
  // and not at the start of the list item `a`.
  expect(outlineOf(editor, true).slice(1, 3)).toEqual(['x|', 'ul(a)']);
});

test.each(['---', '*** ', '![[b](/storage/1/c.png) ', 'divider', 'table'])(
  'a table is not split if %s is typed or chosen in a cell',
  async (what) => {
    const { editor } = await drawEditor({ content: '<table><tr><td></td><td>b</td></tr></table>' });
    // The table, the row and the cell each take one opening position (0, 1 and 2), so 3 is just
    // inside the first, empty cell.
    editor.commands.focus(3);
    // Only `divider` and `table` are keys of items. For the other three values nothing is found,
    // and they are typed as text instead.
    const row = BASE_SLASH_ITEMS.find((item) => item.key === what);
    if (row) row.run({ editor } as SlashContext);
    else await press(what);
    // A chosen item must leave the cell empty, and a typed shortcut must stay as the literal
    // characters. The doubled `[[` was only needed for typing, so it is one bracket in the
    // outline: `![b](/storage/1/c.png) `.
    const words = row ? '' : what.replace('[[', '[');
    expect(outlineOf(editor)[0]).toBe(`table(row(${words}; b))`);
  },
);

test('with Caps Lock, redo with nothing to redo takes back no words', async () => {
  const { editor } = await drawEditor();
  await press('words');
  // With Caps Lock on, Shift gives a lower-case `z`. A shortcut that looks at `key` but not at
  // `shiftKey` would take this for undo and remove the typed word.
  const options = { key: 'z', keyCode: 90, ctrlKey: true, shiftKey: true, bubbles: true, cancelable: true };
  editor.view.dom.dispatchEvent(new KeyboardEvent('keydown', options));
  expect(outlineOf(editor)).toEqual(['words']);
});

test('select-all selects a code block first and then the whole body, which one key replaces and one undo restores', async () => {
  const { editor } = await drawEditor({ content: '<h1>a</h1><pre><code>bc</code></pre><p>d</p>' });
  caretAfter(editor, 'b');
  await press(SELECT_ALL);
  // The first press stops at the code block that holds the caret. Although `bc` is selected, there
  // is no text to format, which is what keeps the formats away from code.
  expect([getSelection()?.toString(), hasTextToFormat(editor.state.selection)]).toEqual(['bc', false]);
  // This is the second press in the code block, so it reaches the whole body, and Backspace leaves
  // one empty paragraph.
  await press(`${SELECT_ALL}{Backspace}`);
  expect(outlineOf(editor, true)).toEqual(['|']);
  await press('{Control>}z{/Control}');
  expect(outlineOf(editor)).toEqual(['heading(a)', 'codeBlock(bc)', 'd']);
  // The Tab between the letters must neither write anything nor move the focus away, or `z` would
  // not follow `xy`.
  await press(`${SELECT_ALL}${SELECT_ALL}xy{Tab}z`);
  // Both a heading and a plain paragraph are accepted for the typed text. The optional comma
  // stands for one empty block behind it, since `join()` turns `['xyz|', '']` into `xyz|,`.
  expect(outlineOf(editor, true).join()).toMatch(/^(heading\()?xyz\|\)?,?$/);
});

// The rows differ in the first block of the body, because the composed text has to replace the
// selection whatever kind of block it begins in.
test.each([
  ['that begins with words', '<p>a</p><ul><li>b</li></ul><p>c</p>'],
  ['that begins with a list', '<ul><li>a</li></ul><p>b</p>'],
  ['that begins with a table', `${TABLE}<p>b</p>`],
  [
    'that begins with a to-do list',
    '<ul data-type="taskList"><li data-type="taskItem"><p>a</p></li></ul><p>b</p>',
  ],
])('an input method can replace the whole selected body %s', async (_what, content) => {
  const { editor } = await drawEditor({ content });
  await press(SELECT_ALL);
  // Each call gives the whole provisional text so far, not an addition to it. Only the text passed
  // to `endComposing` may remain.
  await compose('ㄔ');
  await compose('ㄔㄚ');
  await endComposing('茶');
  // The result is polled, because the body need not be settled at the moment the composition ends.
  await expect.poll(() => outlineOf(editor, true)).toEqual(['茶|']);
});

// The paragraph `a` takes positions 0 to 3. In the first row the picture is therefore 3 to 4, and
// in the second row 3 to 10 spans the divider (1) and the paragraphs `c` and `d` (3 each).
test.each([
  [
    'writes behind a selected picture',
    '<p>a</p><img src="/storage/1/a.png"><p>b</p>',
    3,
    4,
    ['a', 'image(/storage/1/a.png)', '茶|', 'b'],
  ],
  ['replaces several selected blocks', '<p>a</p><hr><p>c</p><p>d</p><p>b</p>', 3, 10, ['a', '茶|', 'b']],
])(
  'an input method %s, and a cancelled composition changes nothing',
  async (_name, content, from, to, expected) => {
    const { editor } = await drawEditor({ content });
    const before = outlineOf(editor);
    const pick = () => {
      const { doc, tr } = editor.state;
      // A range exactly as long as the node at its start is one block and gets a `NodeSelection`:
      // 4 - 3 is the picture's size of 1. For 3 to 10 the length is 7 while the divider's size is
      // 1, so a range of blocks is selected.
      const isOne = doc.nodeAt(from)!.nodeSize === to - from;
      const picked = isOne ? NodeSelection.create(doc, from) : NodeRangeSelection.create(doc, from, to);
      editor.view.dispatch(tr.setSelection(picked));
    };
    pick();
    await compose('ㄔ');
    // An empty text ends the composition without a result, so the selected blocks must still be
    // there afterwards.
    await compose('');
    await expect.poll(() => outlineOf(editor)).toEqual(before);

    // The blocks are selected again, because the cancelled composition may have left another
    // selection.
    pick();
    await compose('ㄔ');
    await compose('ㄔㄚ');
    await endComposing('茶');
    await expect.poll(() => outlineOf(editor, true)).toEqual(expected);
  },
);

// A line break makes a new paragraph in text and a new item in a list, but stays a newline
// character inside one code block. The final empty string is the empty paragraph behind the list
// or the code block.
test.each([
  ['<p>前後</p>', ['前一', '二', '三|後']],
  ['<ul><li>前後</li></ul>', ['ul(前一; 二; 三|後)', '']],
  ['<pre>前後</pre>', ['codeBlock(前一\n二\n三|後)', '']],
])(
  'several lines that are inserted at once leave the caret behind the last one in %s',
  async (content, lines) => {
    const { editor } = await drawEditor({ content });
    caretAfter(editor, '前');
    await endComposing('一\n二\n三');
    expect(outlineOf(editor, true)).toEqual(lines);
  },
);

test('text that is inserted without a key replaces the selected lines, and not the table below', async () => {
  const { editor } = await drawEditor({ content: `<p>a</p><p>b</p>${TABLE}` });
  // Positions 3 to 6 are exactly the paragraph `b`, and the table begins at 6. Text that went past
  // the end of the range would damage the table.
  editor.view.dispatch(editor.state.tr.setSelection(NodeRangeSelection.create(editor.state.doc, 3, 6)));
  // This character has no key of its own, so it reaches the editor as inserted text, and a handler
  // that waits for a key press would miss it.
  await press('茶');
  await expect.poll(() => outlineOf(editor, true).slice(0, 2)).toEqual(['a', '茶|']);
  await expect.element(page.getByRole('table')).toBeVisible();
});

test('Delete removes the selected blocks and leaves a caret', async () => {
  const { editor } = await drawEditor({ content: '<p>a</p><ul><li>b</li><li>c</li></ul><p>d</p>' });
  const { doc, tr } = editor.state;
  // The range covers both items, so their list has to disappear with them instead of staying
  // behind empty. The caret then goes to the start of the block that follows, `d`.
  editor.view.dispatch(
    tr.setSelection(NodeRangeSelection.create(doc, positionOf(editor, 'b'), positionOf(editor, 'c'))),
  );
  await press('{Delete}');
  expect(outlineOf(editor, true)).toEqual(['a', '|d']);
});

test('Escape clears a selection of blocks, and only the next one closes the dialog around the editor', async () => {
  const onClose = vi.fn();
  const { editor } = await drawEditor({ content: '<p>a</p><p>b</p>' }, (body) => (
    <ModalShell title="一列" onClose={onClose}>
      {body}
    </ModalShell>
  ));
  await page.getByText('a', { exact: true }).click();
  await press(SELECT_ALL);
  // In a plain paragraph a single press already selects blocks. Without this check, the first
  // Escape below could pass with nothing to clear.
  expect(hasSelectedBlocks(editor)).toBe(true);
  await press('{Escape}');
  // The first Escape belongs to the editor: it puts the caret at the start of the first selected
  // block, and the dialog must not hear of it.
  expect([outlineOf(editor, true), onClose.mock.calls.length]).toEqual([['|a', 'b'], 0]);
  await press('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});

test('blocks can be duplicated and deleted, and a list is deleted with its last item', async () => {
  const { editor } = await drawEditor({ content: '<ul><li>a</li></ul><p>b</p><pre></pre><p></p>' });
  // Only the empty paragraph gets the plus. An empty code block keeps the grip, so being empty is
  // not enough.
  expect(editor.state.doc.children.map(handleIconFor)).toEqual(['grip', 'grip', 'grip', 'plus']);
  // The list opens at 0. The item then takes five positions, which are its own two ends, the
  // paragraph's two ends and the letter, so it reaches from 1 to 6.
  const firstItem = { from: 1, to: 6 };
  duplicateBlockAt(editor, firstItem);
  expect(outlineOf(editor)[0]).toBe('ul(a; a)');
  // After the first deletion the copy moves up into the same range, so the second call with
  // unchanged positions deletes it. It is the last item, and the list goes with it.
  deleteBlockAt(editor, firstItem);
  deleteBlockAt(editor, firstItem);
  expect(outlineOf(editor, true)).toEqual(['|b', 'codeBlock()', '']);
});

test('a link can be added to text, changed as a whole without the link next to it, and removed', async () => {
  const { editor } = await drawEditor({ content: '<p>a<b>b</b><a href="/c">c</a>d</p>' });
  const anchors = () => [...editor.view.dom.querySelectorAll('a')];
  const links = () => anchors().map((anchor) => `${anchor.textContent} ${anchor.getAttribute('href')}`);
  selectWords(editor, 'a', 'b');
  // The links read below must show no trace of this address, only the one from the second call.
  await openLink(editor, async () => 'javascript:alert(1)');
  await openLink(editor, async () => 'one.example');
  expect([links(), outlineOf(editor, true)]).toEqual([['ab https://one.example', 'c /c'], ['ab|cd']]);
  // The caret is inside the link and nothing is selected, so the whole link changes, across its
  // plain `a` and its bold `b`. The link `c` touches it but has another address, and has to keep
  // that.
  caretAfter(editor, 'a');
  await openLink(editor, async () => 'one.example/2');
  expect([links(), outlineOf(editor, true)]).toEqual([['ab https://one.example/2', 'c /c'], ['ab|cd']]);

  const anchor = anchors()[0]!;
  // The search starts at a text node inside the bold part and has to climb past `strong` to reach
  // the link.
  expect(linkAnchorFrom(anchor.querySelector('strong')!.firstChild, editor.view.dom)).toBe(anchor);
  // A scroll moves the link only if the scrolled box contains it. The document and the editor do,
  // and the other link does not.
  expect([document, editor.view.dom, anchors()[1]!].map((box) => scrollMovesLink(box, anchor))).toEqual([
    true,
    true,
    false,
  ]);

  // The letters `a` to `d` begin at positions 1 to 4. Position 2 is therefore inside the link
  // `ab`, and position 4 below is the end of the link `c`.
  setLinkUrlAt(editor, 2, 'two.example');
  expect(links()).toEqual(['ab https://two.example', 'c /c']);
  // A blank address removes the link and leaves its text.
  setLinkUrlAt(editor, 4, ' ');
  expect(links()).toEqual(['ab https://two.example']);
  removeLinkAt(editor, 2);
  caretAfter(editor, 'd');
  // With a bare caret outside a link there is no text to link, so the address itself is written as
  // the text. The `e` typed next must stay outside the link, hence `three.examplee` in the body
  // but not in the link.
  await openLink(editor, async () => 'three.example');
  await press('e');
  expect([links(), outlineOf(editor)]).toEqual([
    ['three.example https://three.example'],
    ['abcdthree.examplee'],
  ]);
});

test('a link that is added to a picked picture is written below it', async () => {
  const { editor } = await drawEditor({ content: '<img src="/a.png"><p>b</p>' });
  editor.commands.setNodeSelection(0);
  // A picture has no text that could carry the link, so the address gets a paragraph of its own.
  // The picture must not be replaced, although it is selected.
  await openLink(editor, async () => 'one.example');
  expect(outlineOf(editor, true)).toEqual(['image(/a.png)', 'one.example|', 'b']);
});

test('in Chinese text, no space is needed before bold text or after a link', async () => {
  const { editor } = await drawEditor({ content: '<p><a href="/a">連結</a></p>' });
  editor.commands.focus('end');
  // The first pair of asterisks follows a Chinese character directly and still makes bold text.
  // The second pair stands between digits, as in a power or a product, and stays as typed.
  await press('，他說**重點**。2**3**4');
  expect(editor.view.dom.querySelector('a')!.textContent).toBe('連結');
  expect(editor.view.dom.querySelector('strong')!.textContent).toBe('重點');
  expect(outlineOf(editor)).toEqual(['連結，他說重點。2**3**4']);
});

test('a Hebrew line is read from the right, so that its full stop stands at the left', async () => {
  const { editor } = await drawEditor({ content: '<p>שלום.</p>' });
  // The word has four letters, so position 1 is before the first letter and position 5 is before
  // the full stop.
  const [first, stop] = [1, 5].map((at) => editor.view.coordsAtPos(at));
  expect(stop!.left).toBeLessThan(first!.left);
  const range = document.createRange();
  const letters = editor.view.dom.querySelector('p')!.firstChild!;
  const leftOf = (at: number) => {
    range.setStart(letters, at);
    range.setEnd(letters, at + 1);
    return range.getBoundingClientRect().left;
  };
  // Offsets in the text node start at 0, so 4 is the full stop and 3 is the last letter. Measuring
  // the characters themselves avoids the boundary between them, where a caret position could
  // belong to either side.
  expect(leftOf(4)).toBeLessThan(leftOf(3));
});

test('the table buttons are placed around the table that contains the caret', async () => {
  const { editor } = await drawEditor({ content: `${TABLE}<p>e</p>` });
  const root = editor.view.dom;
  const { width, height } = root.querySelector('table')!.getBoundingClientRect();
  caretBefore(editor, 'd');
  const place = tableControlsPlace(editor, root)!;
  expect(place).toMatchObject({
    colLeft: 48 + width + 6,
    colTop: height / 2,
    rowTop: height + 6,
    mergeVisible: false,
  });
  // The caret is in the second of two columns, whose middle is at three quarters of the width. A
  // precision of -1 allows a difference of just under 5 pixels.
  expect(place.delColLeft).toBeCloseTo(48 + width * 0.75, -1);

  // A cell selection needs the positions directly before the cells. Text begins two positions
  // later, after the openings of the cell and its paragraph, hence the subtraction.
  editor.commands.setCellSelection({
    anchorCell: positionOf(editor, 'a') - 2,
    headCell: positionOf(editor, 'b') - 2,
  });
  expect(tableControlsPlace(editor, root)?.mergeVisible).toBe(true);
  caretBefore(editor, 'e');
  expect(tableControlsPlace(editor, root)).toBeNull();
});

test('a column is resized by its border, even if the editor was created read-only', async () => {
  const { editor } = await drawEditor({ content: TABLE });
  const cell = editor.view.dom.querySelector('td')!;
  // The pointer has to grab the column's border, so it starts 3 pixels inside the cell's right
  // edge instead of in its middle.
  const edge = { x: cell.clientWidth - 3, y: 10 };
  await userEvent.dragAndDrop(cell, cell, {
    sourcePosition: edge,
    targetPosition: { x: 120, y: 10 },
    force: true,
  });
  // The pointer moves by 120 - (width - 3), and adding that to the old width gives 123 whatever
  // the width was. Position 2 is the first cell, whose `colwidth` has one entry for each column it
  // spans.
  expect(editor.state.doc.nodeAt(2)?.attrs.colwidth[0]).toBeCloseTo(123, -1);
});

test('scrolling at the edge continues while the pointer does not move, until it is stopped', async () => {
  await drawEditor({}, (body) => (
    <div data-test="pane" className="h-24 overflow-auto">
      {body}
    </div>
  ));
  const pane = await page.getByTestId('pane').findElement();
  const tops: number[] = [];
  await new Promise<void>((resolve) => {
    const scroll = edgeScroll({
      max: 6,
      onStep() {
        // `push` returns the new length, so the first two steps only record where the pane is, and
        // the third goes on to stop the scrolling.
        if (tops.push(pane.scrollTop) < 3) return;
        scroll.stop();
        // Two more frames pass before the promise resolves. A step that ran after `stop` would add
        // a fourth entry to `tops` and fail the comparison.
        requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
      },
    });
    // The pointer is placed once, far below the pane, which gives the full speed of 6 for each
    // step. No later call moves it, so the steps to 12 and 18 come from the scrolling itself.
    scroll.pointAt(900);
    scroll.start(pane);
  });
  expect(tops).toEqual([6, 12, 18]);
});
