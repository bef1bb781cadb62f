/*
 * Tests what is copied from the editor, and what becomes of text, HTML and files that are pasted
 * into it. Most tests call `pasteInto` with chosen contents, and two use the real clipboard
 * through `pasteForReal`. The results are compared as an outline, in which nested blocks stand in
 * brackets and `|` can mark the caret. Further tests cover typed addresses, undo after a paste,
 * scripts in pasted or stored content, and tables of extreme sizes.
 */
import type { Editor } from '@tiptap/core';
import { blocksBetween } from '@velmora/editor/content-editor/block-selection';
import { swapLinkHref } from '@velmora/editor/content-editor/media/outside-media';
import { PageLink } from '@velmora/editor/page-links/page-link-node';
import { caretAfter, outlineOf, positionOf, selectWords } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { EVERY_BLOCK } from '@velmora/test-kit/editor/example-bodies';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { expect, onTestFinished, test } from 'vitest';
import { commands, userEvent } from 'vitest/browser';

const press = userEvent.keyboard;
/**
 * Returns the plain text that a copy of the selection would put beside the HTML.
 */
const copiedText = ({ view, state }: Editor) => view.serializeForClipboard(state.selection.content()).text;

/**
 * Presses Ctrl+V with the real clipboard. Other test files use it too, so it is filled again if one has replaced its
 * content.
 */
async function pasteForReal(
  fill: () => Promise<void>,
  isOurs: (data: DataTransfer) => boolean,
): Promise<void> {
  // Repeats the whole round until the paste event carries the content of this test. `fill` must
  // therefore be able to run several times.
  for (let isPasted = false; !isPasted;) {
    await fill();
    // Runs in the capture phase on the window, before the editor gets the event. Foreign content
    // is cancelled there, so it does not reach the body, and `isPasted` stays false for another
    // round.
    const check = (event: ClipboardEvent) => {
      isPasted = isOurs(event.clipboardData!);
      if (!isPasted) event.preventDefault();
    };
    window.addEventListener('paste', check, { capture: true, once: true });
    await press('{Control>}v{/Control}');
  }
}

test('every kind of block can be copied and pasted with the real clipboard', async () => {
  const { editor } = await drawEditor({ content: EVERY_BLOCK });
  const body = editor.getJSON();
  await pasteForReal(
    async () => {
      // The body is restored in each round, because the round before has emptied it. It is emptied
      // again after copying, so that all that is found later comes from the clipboard.
      editor.commands.setContent(body);
      await press('{Control>}ac{/Control}{Backspace}');
      expect(outlineOf(editor)).toEqual(['']);
    },
    (data) => data.getData('text/plain').includes('- [x] 認得架上'),
  );
  expect(editor.getJSON()).toEqual(body);
  // Another program needs the full address, because it cannot load anything by a path alone.
  const copy = editor.view.serializeForClipboard(editor.state.doc.slice(0)).dom;
  expect(copy.querySelector('[data-editor-file]')!.getAttribute('href')).toMatch(
    /^http.+\/storage\/7\/list\.pdf$/,
  );
});

// The browser must be allowed to write to the clipboard. The permission is taken back at the end,
// even if the test fails.
test('a screenshot in the real clipboard is uploaded', async () => {
  const { editor, adapter } = await drawEditor();
  const shot = await pictureFile('shot.png');
  await commands.allowClipboard(true);
  onTestFinished(() => commands.allowClipboard(false));
  await pasteForReal(
    async () => {
      // The browser lets a page write to the clipboard just while the page has the focus, so the
      // body is clicked first.
      await userEvent.click(editor.view.dom);
      await navigator.clipboard.write([new ClipboardItem({ 'image/png': shot })]);
    },
    (data) => data.files.length === 1,
  );
  await expect.poll(() => adapter.uploadImage.calls.length).toBe(1);
  // The upload is answered with a full address, but the picture keeps just the path. The caret
  // stands in an empty line behind it, ready for more words.
  await adapter.uploadImage.at(0).answer('https://site.example/storage/1/shot.png');
  expect(outlineOf(editor, true)).toEqual(['image(/storage/1/shot.png)', '|']);
});

// Lists are written with their marks and numbers. In the list that starts at 8, the second item is
// copied as `9.`, and the second paragraph of the next item is indented by four spaces, the width
// of `10. `. A selection that begins inside one item copies its words without a mark. The divider
// and the empty line behind it leave one empty line together.
test.each([
  ['<ul><li>one two three</li><li>z</li></ul>', 'two', 'three', 'two three'],
  ['<ul><li>a<ul><li>b<br>c</li></ul></li><li></li><li>d</li></ul>', 'a', 'd', '- a\n  - b\n    c\n-\n- d'],
  ['<ol start="8"><li>a</li><li>b</li><li><p>c</p><p>d</p></li></ol>', 'b', 'd', '9. b\n10. c\n    d'],
  ['<ul><li>a<ol><li>b</li><li>c</li><li>d</li></ol></li></ul>', 'c', 'd', '2. c\n3. d'],
  [
    '<h1>a</h1><hr><p></p><blockquote>b</blockquote><table><tr><td>c</td><td>d</td></tr></table><p>e</p>',
    'a',
    'e',
    'a\n\nb\nc\nd\ne',
  ],
])('copies %s from %s to %s as text', async (content, first, last, expected) => {
  const { editor } = await drawEditor({ content });
  selectWords(editor, first, last);
  expect(copiedText(editor)).toBe(expected);
});

test('a list item is not copied if the selection only touches its start or its end', async () => {
  const { editor } = await drawEditor({ content: '<ul><li>a</li><li>b</li><li>c</li></ul>' });
  // The selection starts behind `a` and ends in front of `c`. It touches three items, but contains
  // words of the middle one alone.
  editor.commands.setTextSelection({ from: positionOf(editor, 'a') + 1, to: positionOf(editor, 'c') });
  expect(copiedText(editor)).toBe('- b');
});

// Plain text is read as Markdown just where the marks are clear: `*x* __init__` and `A. 十點` stay
// as they are. If there is HTML too, its bold `# x` is used and does not become a heading. Inside
// a code block the plain text counts instead, and its line ends are turned into single line feeds.
test.each([
  ['<p>ab</p>', { text: '很**重要**' }, '<p>a很<strong>重要</strong>b</p>'],
  ['<p>ab</p>', { text: '*x* __init__' }, '<p>a*x* __init__b</p>'],
  ['<p>ab</p>', { text: 'A. 十點' }, '<p>aA. 十點b</p>'],
  ['<p>ab</p>', { html: '<pre>x\n  y</pre>' }, '<p>a</p><pre><code>x\n  y</code></pre><p>b</p>'],
  ['<p>ab</p>', { text: '# x', html: '<b># x</b>' }, '<p>a<strong># x</strong>b</p>'],
  [
    '<pre><code>ab</code></pre>',
    { text: '# x\r\ny', html: '<h1>x</h1>' },
    '<pre><code>a# x\nyb</code></pre><p></p>',
  ],
])('pastes into %s: %j', async (content, sides, expected) => {
  const { editor } = await drawEditor({ content });
  caretAfter(editor, 'a');
  pasteInto(editor, sides);
  expect(editor.getHTML()).toBe(expected);
});

// A link is made when a character follows the address, which may be a space, Chinese text or the
// Enter key. An address at the very end stays text for now, and `ftp` addresses are not linked at
// all.
test.each([
  ['網址：https://example.com/b 好', 'https://example.com/b'],
  ['看www.example.com，好', 'www.example.com'],
  ['看https://例子.台灣{Enter}好', 'https://例子.台灣'],
  ['看https://example.com/b這個', 'https://example.com/b'],
  ['官網 www.example.com.tw可以查', 'www.example.com.tw'],
  ['看https://example.com/b', undefined],
  ['在 ftp://example.com/b 好', undefined],
])('typing %s makes a link of %s', async (keys, linked) => {
  const { editor } = await drawEditor();
  await userEvent.click(editor.view.dom);
  await press(keys);
  expect(editor.view.dom.querySelector('a')?.textContent).toBe(linked);
  // Putting `{Enter}` between the blocks turns the body back into the keys that were typed. This
  // shows that no character was lost or doubled when the link was made.
  expect(editor.getText({ blockSeparator: '{Enter}' })).toBe(keys);
});

test('a character that an input method types after an address arrives whole', async () => {
  const { editor } = await drawEditor();
  await userEvent.click(editor.view.dom);
  await press('看https://example.com');
  // The first composed character already ends the address, so the link could be made in the middle
  // of the composition. The later steps must still replace the unfinished text and not add to it.
  await compose('，');
  await compose('，ㄏ');
  await endComposing('，好');
  await expect.poll(() => editor.getText()).toBe('看https://example.com，好');
  await expect.poll(() => editor.view.dom.querySelector('a')?.textContent).toBe('https://example.com');
});

test('a pasted address ends where Chinese text follows', async () => {
  const { editor } = await drawEditor();
  pasteInto(editor, { text: '網址https://example.com/b請查收。' });
  expect(editor.view.dom.querySelector('a')!.textContent).toBe('https://example.com/b');
  expect(outlineOf(editor)).toEqual(['網址https://example.com/b請查收。']);
});

/** Returns an item of a list as office programs write it. */
const officeItem = (mark: string, level: number, words: string, font = '') =>
  `<p class="MsoListParagraph" style="text-indent:-24pt;mso-list:l0 level${level} lfo1"><![if !supportLists]>
  <span style="${font}"><span style="mso-list:Ignore">${mark}<span>&nbsp;&nbsp; </span></span></span><![endif]>${words}</p>`;

// Covers content from several kinds of sources. Line breaks in a table of Markdown stay in their
// cell, and formulas are reduced to their source or a line of text. A picture that stands for an
// emoji becomes the emoji. In office lists, the bullets are letters of a symbol font, so `l` and
// `n` must not appear as words. A mark such as `一、` has no matching list and stays text, and so
// does the number of an item inside a table cell.
test.each([
  [{ text: '# a\r\n\r\n- [x] b\r\n  - c\r\n\r\nd' }, ['heading(a)', 'checks(b, ul(c))', 'd']],
  [
    { text: '| a | b |\n|---|---|\n| c<br>d | e |', html: '<ul><li>x</li></ul>' },
    ['table(row(a; b); row(c↵d; e))', ''],
  ],
  [
    {
      html: '<p><a href="/x"><img src="/storage/1/a.png"></a> a</p><ul><li><pre>b</pre></li><li>c</li></ul>',
    },
    ['image(/storage/1/a.png)', 'a', 'ul(, codeBlock(b); c)', ''],
  ],
  [
    {
      html: `<p>10<sup>3</sup> m<span style="vertical-align:super">2</span> <img alt="👍" src="https://example.com/u.png"></p>
        <div>a<div><br></div><div>b<br clear="all"><div>c<br>
        </div></div></div>
        <pre><div>js<button>複製</button></div><div><code class="language-js"><span>if (c)</span>\n  d\n</code></div></pre>
        <pre><div>e</div><div>  f</div></pre>`,
    },
    ['10³ m² 👍', 'a', '', 'b', 'c', 'codeBlock(if (c)\n  d)', 'codeBlock(e\n  f)', ''],
  ],
  [
    {
      html: `<p>能量 <span class="katex"><math><semantics><mi>E</mi><annotation encoding="application/x-tex">E=mc^2</annotation>
        </semantics></math><span aria-hidden="true">E=mc2</span></span> 守恆，<img alt="{\\displaystyle x_{1}}" src="/x.svg"> 是</p>
        <p><math><mi>π</mi><msup><mi>r</mi><mn>2</mn></msup><mo>+</mo><mfrac><mn>1</mn><mi>n</mi></mfrac></math></p>`,
    },
    ['能量 E=mc^2 守恆，x_{1} 是', 'πr²+1/n'],
  ],
  [{ text: 'a\v1 | 2\r\nb' }, ['a', '1 | 2', 'b']],
  [{ text: '請看 a.pdf', files: [new File(['x'], 'a.pdf')] }, ['請看 a.pdf']],
  [{ text: '<!DOCTYPE html>\n  <p>`a`</p>' }, ['<!DOCTYPE html>', '  <p>`a`</p>']],
  [{ text: 'x', html: '<p>a</p><aside><p>b</p></aside><p>c</p>' }, ['a', 'quote(b)', 'c']],
  [
    {
      html:
        officeItem('l', 1, 'a', 'font-family:Wingdings') +
        officeItem('n', 2, 'b', 'font-family:Wingdings') +
        officeItem('·', 1, 'c') +
        officeItem('3.', 1, 'd') +
        '<p class="MsoListNumber"><span style="mso-list:Ignore">4.</span>d</p>' +
        officeItem('一、', 1, 'e') +
        `<table><tr><td>${officeItem('1.', 1, 'f')}</td></tr></table>`,
    },
    ['ul(a, ul(b); c)', 'ol(d; d)', '一、 e', 'table(row(1. f))', ''],
  ],
  [
    {
      html: `<p>a</p><br><ul><li role="checkbox" aria-checked="true"><img src="data:,"><p>b</p></li></ul>
        <ul><li><input type="checkbox"> c</li></ul><p><br>\n</p><p>d</p>`,
    },
    ['a', '', 'checks(b)', 'checks(c)', '', 'd'],
  ],
])('pastes %j as blocks', async (sides, expected) => {
  const { editor } = await drawEditor();
  pasteInto(editor, sides);
  expect(outlineOf(editor)).toEqual(expected);
});

// The same list comes as Markdown, as HTML and from an office program. The numbers 3, 5 and 6 have
// a gap, which one list cannot show. The result is a list that starts at 3 and another that starts
// at 5, in which 6 follows by itself.
test.each([
  { text: '3. 王\n5. 李\n6. 陳' },
  { html: '<ol><li value="3">王</li><li value="5">李</li><li value="6">陳</li></ol>' },
  { html: officeItem('3.', 1, '王') + officeItem('5.', 1, '李') + officeItem('6.', 1, '陳') },
])('the items of a pasted list keep their numbers: %j', async (sides) => {
  const { editor } = await drawEditor();
  pasteInto(editor, sides);
  expect(editor.getHTML()).toBe(
    '<ol start="3"><li><p>王</p></li></ol><ol start="5"><li><p>李</p></li><li><p>陳</p></li></ol><p></p>',
  );
});

/**
 * The first line would be a heading and the last one inline code if this were read as Markdown.
 */
const PROGRAM = '# 稅\ndef f(x):\n    return `x`\n';

// The language that a code editor names decides how its text is read. Several lines of Python
// become a code block, while a single line of code joins the sentence. Text that is marked as
// Markdown is turned into blocks. A cell takes no code block, so the lines of the program become
// lines of the cell and keep their indentation.
test.each([
  ['<p>ab</p>', { text: PROGRAM, language: 'python' }, ['a', `codeBlock(${PROGRAM.trim()})`, 'b']],
  ['<p>ab</p>', { text: '`x`', language: 'typescript' }, ['a`x`b']],
  ['<p>ab</p>', { text: '文字', language: 'plaintext' }, ['a文字b']],
  ['<p>a</p>', { text: '# x\n- y', language: 'markdown' }, ['a', 'heading(x)', 'ul(y)', '']],
  [
    '<table><tr><td>a</td><td>b</td></tr></table>',
    { text: PROGRAM, language: 'python' },
    ['table(row(a# 稅, def f(x):,     return `x`; b))', ''],
  ],
])('pastes into %s from a code editor: %j', async (content, sides, expected) => {
  const { editor } = await drawEditor({ content });
  caretAfter(editor, 'a');
  pasteInto(editor, sides);
  expect(outlineOf(editor)).toEqual(expected);
});

// The words look like an item of a Markdown list, but they were typed as text. Both sides of the
// copy are pasted, as the real clipboard would do, and no list may come of them.
test('what was typed as text stays text when it is copied and pasted', async () => {
  const { editor } = await drawEditor({ content: '<table><tr><td>- 5 度</td><td>a</td></tr></table>' });
  selectWords(editor, '- 5 度');
  const { dom, text } = editor.view.serializeForClipboard(editor.state.selection.content());
  caretAfter(editor, 'a');
  pasteInto(editor, { html: dom.innerHTML, text });
  expect(outlineOf(editor)).toEqual(['table(row(- 5 度; a- 5 度))', '']);
});

const SHEET = '<table><tr><td>x</td><td>y</td></tr><tr><td>z</td><td></td></tr></table>';

// A cell of the result holds lines of text, so the items of lists become lines, and keep their
// numbers if these have a gap. A pasted table of one cell joins the text, and a larger one adds
// its rows below the row with the caret. With a paragraph in front of it, the table is taken apart
// into lines. Pictures move below the table.
test.each([
  [{ text: '- x\n- y' }, ['table(row(ax, y; b))', '']],
  [{ text: '3. x\n5. y' }, ['table(row(a3. x, 5. y; b))', '']],
  [{ html: '<h1>x</h1><ul><li>y</li></ul>' }, ['table(row(ax, y; b))', '']],
  [{ text: 'x', html: '<table><tr><td>x</td></tr></table>' }, ['table(row(ax; b))', '']],
  [{ html: SHEET }, ['table(row(a; b); row(x; y); row(z; ))', '']],
  [{ text: '| x | y |\n|---|---|\n| z |  |' }, ['table(row(a; b); row(x; y); row(z; ))', '']],
  [{ html: `<p>w</p>${SHEET}` }, ['table(row(aw, x, y, z, ; b))', '']],
  [{ html: '<img src="/storage/1/a.png">' }, ['table(row(a; b))', 'image(/storage/1/a.png)', '']],
  [
    { html: '<p>x</p><img src="/storage/1/a.png"><p>y</p>' },
    ['table(row(ax, y; b))', 'image(/storage/1/a.png)', ''],
  ],
])('pasting %j in a cell keeps the table and its text', async (sides, expected) => {
  const { editor } = await drawEditor({ content: '<table><tr><td>a</td><td>b</td></tr></table>' });
  caretAfter(editor, 'a');
  pasteInto(editor, sides);
  expect(outlineOf(editor)).toEqual(expected);
});

test('several pasted cells fill empty cells, and replace selected ones', async () => {
  const { editor } = await drawEditor({
    content: '<table><tr><td>a</td><td></td></tr><tr><td></td><td></td></tr></table>',
  });
  editor.commands.setTextSelection(positionOf(editor, 'a') + 1);
  // Moves the caret from the first cell into the empty cell below it.
  await press('{ArrowDown}');
  pasteInto(editor, { html: SHEET });
  // The pasted table has two rows, but there is just one from the caret down, so a third row is
  // added.
  expect(outlineOf(editor)).toEqual(['table(row(a; ); row(x; y); row(z; ))', '']);
  // The typed letter shows that the caret has moved to the last pasted cell.
  await press('b');
  expect(outlineOf(editor)).toEqual(['table(row(a; ); row(x; y); row(z; b))', '']);
  await press('{Backspace}');
  // The table starts at 0, its first row at 1 and its first cell at 2, so this selects the first
  // cell alone. Of the four pasted cells just `x` fits into that selection, and the others are
  // left out.
  editor.commands.setCellSelection({ anchorCell: 2, headCell: 2 });
  pasteInto(editor, { html: SHEET });
  expect(outlineOf(editor)).toEqual(['table(row(x; ); row(x; y); row(z; ))', '']);
});

/** A mail as mail programs send it: its parts are arranged with tables. */
const MAIL = `<table role="presentation"><tr><td><table width="600">
  <tr><td><img src="/storage/1/logo.png"></td></tr><tr><td height="20">&nbsp;</td></tr>
  <tr><td><h1>訂單</h1><p>您好</p></td></tr><tr><td>${SHEET}</td></tr><tr><td>頁尾</td></tr>
</table></td></tr></table>`;

// A single cell joins the sentence, while a real table splits it in two. The tables that just
// arrange the mail disappear and their contents become blocks, but the table of data inside them
// stays one. The cell that is merely a gap leaves nothing, and the last words of the mail are
// joined to the rest of the sentence.
test.each([
  ['one cell', '<table><tr><td>x</td></tr></table>', ['ax|b']],
  ['a table', SHEET, ['a', 'table(row(x; y); row(z; ))', '|b']],
  [
    'a mail',
    MAIL,
    ['a', 'image(/storage/1/logo.png)', 'heading(訂單)', '您好', 'table(row(x; y); row(z; ))', '頁尾|b'],
  ],
])('%s can be pasted into a sentence', async (_, html, expected) => {
  const { editor } = await drawEditor({ content: '<p>ab</p>' });
  caretAfter(editor, 'a');
  pasteInto(editor, { html });
  expect(outlineOf(editor, true)).toEqual(expected);
});

// The offset counts letters from the start of `words`. At 0 the new items go in front of the item,
// at 1 they split it, and the nested list stays with the second half. At 2, the end of `ab`, they
// go behind the item together with its nested list.
test.each([
  ['before the first word of an item', 'a', 0, 'ul(x; y|; ab, ul(c); d)'],
  ['in the middle of an item', 'a', 1, 'ul(a; x; y|; b, ul(c); d)'],
  ['at the end of an item with others below it', 'ab', 2, 'ul(ab, ul(c); x; y|; d)'],
  ['in a nested item', 'c', 1, 'ul(ab, ul(c; x; y|); d)'],
])(
  'whole copied items that are pasted %s become neighbours of the item there',
  async (_, words, offset, expected) => {
    const { editor } = await drawEditor({ content: '<ul><li>ab<ul><li>c</li></ul></li><li>d</li></ul>' });
    editor.commands.setTextSelection(positionOf(editor, words) + offset);
    // `data-pm-slice` is the mark that ProseMirror puts on copied content. The `1 1` says that the
    // list is cut open on both sides, so the items themselves were copied. They take the type of
    // the list they land in, so the numbers are dropped here.
    pasteInto(editor, { html: '<ol data-pm-slice="1 1 []"><li><p>x</p></li><li><p>y</p></li></ol>' });
    expect(outlineOf(editor, true)).toEqual([expected, '']);
    // One undo has to take back the whole paste, also where it had split an item.
    await press('{Control>}z{/Control}');
    expect(outlineOf(editor)).toEqual(['ul(ab, ul(c); d)', '']);
  },
);

test.each(['<h1>春茶計畫</h1>', '<ul><li>春茶計畫</li></ul>', '<blockquote>春茶計畫</blockquote>'])(
  'a word from %s that is pasted at the start of a line does not change the type of that line',
  async (source) => {
    const { editor } = await drawEditor({ content: `${source}<p>夏茶上市</p><p></p>` });
    selectWords(editor, '春茶');
    // The source is copied before the first paste changes the body and the selection.
    const { dom, text } = editor.view.serializeForClipboard(editor.state.selection.content());
    const paste = () => pasteInto(editor, { html: dom.innerHTML, text });
    selectWords(editor, '夏茶');
    paste();
    expect(outlineOf(editor, true)[1]).toBe('春茶|上市');
    // The end of the body less one is inside the last paragraph, which is empty. An empty line
    // does take the type of the copied block, so it must look like the source without the rest of
    // its words.
    editor.commands.setTextSelection(editor.state.doc.content.size - 1);
    paste();
    expect(outlineOf(editor)[2]).toBe(outlineOf(editor)[0]!.replace('計畫', ''));
  },
);

/** Selects the lines from one text to another as whole blocks. */
function selectBlocks(editor: Editor, first: string, last: string): void {
  // The document and the transaction come from the same state. A transaction of an older state
  // would be refused by the editor.
  const { doc, tr } = editor.state;
  const blocks = blocksBetween(doc, positionOf(editor, first), positionOf(editor, last));
  editor.view.dispatch(tr.setSelection(blocks));
}

test.each([
  ['a nested item', '甲', '甲', 'ul(外, ul(乙; 丙); 甲|; 尾)'],
  ['nested items', '乙', '丙', 'ul(外, ul(甲); 乙; 丙|; 尾)'],
  ['an item', '尾', '尾', 'ul(尾|; 外, ul(甲; 乙; 丙))'],
])('%s that is cut and pasted at another item stays an item', async (_, first, last, expected) => {
  const { editor } = await drawEditor({
    content: '<ul><li>外<ul><li>甲</li><li>乙</li><li>丙</li></ul></li><li>尾</li></ul>',
  });
  selectBlocks(editor, first, last);
  // The copy has to be made before the cut, because afterwards the selection no longer holds the
  // item.
  const { dom, text } = editor.view.serializeForClipboard(editor.state.selection.content());
  await press('{Control>}x{/Control}');
  // The caret goes to the start of an item that is still there: `外` if `尾` itself was cut, and `尾`
  // otherwise. The cut item therefore lands in front of that item, on the same level.
  editor.commands.setTextSelection(positionOf(editor, first === '尾' ? '外' : '尾'));
  pasteInto(editor, { html: dom.innerHTML, text });
  expect(outlineOf(editor, true)[0]).toBe(expected);
});

test.each(['尾', '乙'])(
  'a list that is copied out of a to-do item leaves a valid page at %s',
  async (place) => {
    const { editor } = await drawEditor({
      content:
        '<ul data-type="taskList"><li data-type="taskItem"><p>甲</p><ul><li>乙</li></ul></li></ul><ul><li>尾</li></ul>',
    });
    // Three steps back from the words are the starts of the paragraph, of the item and of the
    // list. The list is therefore selected as one block, without the to-do item around it.
    const list = positionOf(editor, '乙') - 3;
    editor.view.dispatch(editor.state.tr.setSelection(blocksBetween(editor.state.doc, list, list)));
    const { dom, text } = editor.view.serializeForClipboard(editor.state.selection.content());
    editor.commands.setTextSelection(positionOf(editor, place));
    pasteInto(editor, { html: dom.innerHTML, text });
    // The words must be there twice, in the original and in the copy. `check` then throws an error
    // if a block stands where the schema does not allow it.
    expect(editor.getText().match(/乙/g)).toHaveLength(2);
    editor.state.doc.check();
  },
);

// After the cut, the picture is the nearest block to the caret. If it became selected, the next
// paste would replace it, so the pasted word must go to the line below.
test('a picture below lines that are cut is not replaced by the next paste', async () => {
  const { editor } = await drawEditor({
    content: '<p>甲</p><p>乙</p><img src="/storage/1/a.png"><p>丙</p>',
  });
  selectBlocks(editor, '甲', '乙');
  await press('{Control>}x{/Control}');
  pasteInto(editor, { text: '丁' });
  expect(outlineOf(editor, true)).toEqual(['image(/storage/1/a.png)', '丁|丙']);
});

test.each([
  { text: '- 早餐\n- 午餐' },
  { html: '<ul data-pm-slice="1 1 []"><li><p>早餐</p></li><li><p>午餐</p></li></ul>' },
])('items that are pasted into an empty item take its place: %j', async (sides) => {
  // The empty item must not remain above or below the pasted ones. The arrow key puts the caret
  // into it, since there are no words by which it could be found.
  const { editor } = await drawEditor({ content: '<ul><li>天</li><li></li><li>人</li></ul>' });
  caretAfter(editor, '天');
  await press('{ArrowDown}');
  pasteInto(editor, sides);
  expect(outlineOf(editor, true)).toEqual(['ul(天; 早餐; 午餐|; 人)', '']);
});

// The box marks where the list of to-do items is expected. Behind the first item it splits the
// bullet list in two, and behind the last one it follows the list.
test.each([
  ['天', '<ul><li><p>天</p></li></ul>☐<ul><li><p>人</p></li></ul>'],
  ['人', '<ul><li><p>天</p></li><li><p>人</p></li></ul>☐'],
])('to-do items that are pasted into a bullet list behind %s keep their ticks', async (words, expected) => {
  const items = (checked: boolean) =>
    `<li data-type="taskItem" data-checked="${checked}"><p>${checked}</p></li>`;
  const toDos = `<ul data-type="taskList">${items(true)}${items(false)}</ul>`;
  // A second editor draws the expected body, so that both are compared as JSON, including the
  // ticks.
  const { editor: wanted } = await drawEditor({ content: expected.replace('☐', toDos) });
  const { editor } = await drawEditor({ content: '<ul><li>天</li><li>人</li></ul>' });
  caretAfter(editor, words);
  // Marks the list as cut open on both sides, as if its items had been copied from an editor.
  pasteInto(editor, { html: toDos.replace('<ul', '<ul data-pm-slice="1 1 []"') });
  // Just the first three blocks are compared, which leaves out an empty line at the end of the
  // body.
  expect(editor.getJSON().content!.slice(0, 3)).toEqual(wanted.getJSON().content!.slice(0, 3));
  await userEvent.keyboard('！');
  // The last pasted item has the word `false`, so this shows that the caret stands at its end.
  expect(editor.getText()).toContain('false！');
});

// The heading is not the first block of its item, which makes this an unusual place to split. The
// test asks for no special order, just that the pasted words are not lost.
test('items can be pasted into a heading inside of an item', async () => {
  const { editor } = await drawEditor({ content: '<ul><li><p>a</p><h2>bc</h2></li></ul>' });
  caretAfter(editor, 'b');
  pasteInto(editor, { html: '<ul data-pm-slice="1 1 []"><li><p>x</p></li></ul>' });
  expect(outlineOf(editor).join()).toContain('x');
});

const CHILD_PAGE = '<a data-document-page-link data-page-id="1"></a>';

test.each([
  ['a divider', { html: '<hr>' }, 'horizontalRule'],
  ['a picture', { html: '<p>x</p><img src="/storage/1/a.png">' }, 'x / image(/storage/1/a.png)'],
  ['code', { text: 'x\n\n```\ny\n```' }, 'x / codeBlock(y)'],
  ['a table', { html: SHEET }, 'table(row(x; y); row(z; ))'],
  ['the block of a child page', { html: `<p data-pm-slice="0 0 []">${CHILD_PAGE}</p>` }, '↵'],
  // After a list, the person goes on writing in its last item.
  ['a list', { text: '- x\n- y' }, 'ul(x; y)'],
])(
  'what is typed after %s was pasted stands right behind it, and undo takes back both',
  async (_, sides, pasted) => {
    const after = pasted.startsWith('ul') ? 'ul(x; ynext)' : `${pasted} / next`;
    // The caret is a position in the document. In the quote, 3 is behind `a`: one step for the
    // quote, one for the paragraph and one for the letter. In the list it is 4, because the item
    // takes one more step.
    const places: [content: string, caret: number, expected: string][] = [
      ['<p></p>', 1, after],
      ['<p></p><p>b</p>', 1, `${after} / b`],
      ['<p></p><hr>', 1, `${after} / horizontalRule`],
      ['<p>a</p><p>b</p>', 2, `a / ${after} / b`],
      ['<p>ab</p>', 2, `a / ${pasted} / nextb`],
      ['<blockquote><p>a</p><p>b</p></blockquote>', 3, `quote(a; ${after.replaceAll(' / ', '; ')}; b)`],
      [
        '<ul><li>a</li><li>b</li></ul>',
        4,
        pasted.startsWith('ul') ? 'ul(a; x; ynext; b)' : `ul(a, ${after.replaceAll(' / ', ', ')}; b)`,
      ],
    ];
    for (const [content, caret, expected] of places) {
      const { editor, screen } = await drawEditor({ content, extraExtensions: [PageLink] });
      // An empty line at the end is left out, because the editor may add one there.
      const body = () => outlineOf(editor).join(' / ').replace(/ \/ $/, '');
      editor.commands.setTextSelection(caret);
      const before = body();
      pasteInto(editor, sides);
      await press('next');
      // The first line of pasted Markdown is joined to the line with the caret, unless that is empty.
      const isJoined = !pasted.startsWith('ul');
      // If the pasted content starts with the line `x`, that line joins the `a` in front of it.
      // For example, `a / x / codeBlock(y)` becomes `ax / codeBlock(y)`. The expression asks for
      // the same separator on both sides of `x`, so contents without such a line stay unchanged.
      expect(body()).toBe(isJoined ? expected.replace(/a(, |; | \/ )x\1/, 'ax$1') : expected);
      // On a slow computer, the typed letters are several steps.
      for (let steps = 0; steps < 5 && body() !== before; steps += 1) await press('{Control>}z{/Control}');
      expect(body()).toBe(before);
      await screen.unmount();
    }
  },
);

/**
 * Every script in here would set `window.attacked` if it ran. They stand in event attributes, in
 * addresses, in elements, and in a title that contains markup itself. One address begins with a
 * space, which browsers ignore.
 */
const HOSTILE = `<p onclick="window.attacked=1">a<script>window.attacked=1</script><a href="javascript:window.attacked=1">b</a></p>
<img src="/none.png" width="100%" onerror="window.attacked=1"><iframe src="javascript:window.attacked=1"></iframe>
<a data-editor-file href=" javascript:window.attacked=1" data-name="c"></a>
<a data-editor-bookmark href="javascript:window.attacked=1" data-title="<img onerror=window.attacked=1 src>"></a><p>d</p>`;

test.each([
  ['HTML', { html: HOSTILE }],
  ['Markdown', { text: `[link](javascript:window.attacked=1)\n\n${HOSTILE}` }],
])('nothing in pasted %s is executed, and the rest is kept', async (_kind, sides) => {
  const { editor } = await drawEditor();
  pasteInto(editor, sides);
  const { dom } = editor.view;
  // The Markdown has one more line at its start, so the last five blocks are compared. The words,
  // the picture and both cards are kept without their addresses for scripts.
  expect(outlineOf(editor).slice(-5)).toEqual(['ab', 'image(/none.png)', 'fileBlock', 'bookmark', 'd']);
  expect(dom.querySelector('script, iframe, [onclick], [onerror], [href]')).toBeNull();
  expect(dom.querySelector<HTMLElement>('.editor-image-frame')!.style.width).toBe('');
  // The picture cannot be loaded. Waiting until the browser has given up makes sure that an error
  // handler would have run before the last check.
  await expect.poll(() => dom.querySelector('img')!.complete).toBe(true);
  expect(window).not.toHaveProperty('attacked');
});

test('nothing is executed in a stored body whose attributes have the wrong types', async () => {
  // ProseMirror describes an element to draw as an array of this form. If the value were passed on
  // to it as it is, it would become a real script element.
  const script = ['script', {}, 'window.attacked=1'];
  const linked = (href: unknown) => ({ type: 'text', text: 'a', marks: [{ type: 'link', attrs: { href } }] });
  // The body is given as JSON, so the rules that read HTML do not filter it. Numbers, arrays and
  // objects stand where text belongs, and a width carries a second style behind it.
  const content = [
    { type: 'paragraph', content: [linked('javascript:window.attacked=1'), linked(7)] },
    { type: 'bookmark', attrs: { href: 'javascript:window.attacked=1', title: script, image: {} } },
    { type: 'fileBlock', attrs: { href: script, name: script } },
    { type: 'image', attrs: { src: 5, width: '1px;position:fixed', align: script } },
  ];
  const { editor } = await drawEditor({ editable: false, content: { type: 'doc', content } });
  // All four blocks must still be there: wrong attributes may not cost the person the content.
  expect(editor.state.doc.childCount).toBe(4);
  expect(editor.view.dom.querySelector('script, [href*=script], [style*=fixed]')).toBeNull();
});

// The selected word stays and gets the address. The next character must neither replace the word
// nor belong to the link, so the link has to end right behind `here`.
test('an address that is pasted over selected text links it, and the person writes on behind it', async () => {
  const { editor } = await drawEditor({ content: '<p>see here now</p>' });
  selectWords(editor, 'here');
  pasteInto(editor, { text: 'https://example.com/a' });
  await press('!');
  expect(outlineOf(editor)).toEqual(['see here! now']);
  expect(editor.view.dom.querySelector('a')?.outerHTML).toMatch(/href="https:\/\/example.com\/a">here</);
});

test('text that is selected while a pasted link gets another address stays selected', async () => {
  const { editor } = await drawEditor({ content: '<p>see <a href="https://example.com/a">here</a> now</p>' });
  selectWords(editor, 'now');
  swapLinkHref(editor, 'https://example.com/a', 'https://example.com/b');
  // The character replaces `now`, which proves that the selection has survived the change of the
  // link in front of it.
  await press('!');
  expect(outlineOf(editor)).toEqual(['see here !']);
});

test('a pasted link keeps its address if its text is another one, such as a shortened address', async () => {
  const { editor } = await drawEditor();
  // The words of this link are a shorter address. If links were made from the words of the text,
  // the rest of the path would be lost. The second address is plain text and does become a link.
  const address = 'https://example.com/a/long/path?page=1';
  pasteInto(editor, {
    html: `<p>看 <a href="${address}">https://example.com/a</a> 和 https://example.com/b 這篇</p>`,
  });
  const links = [...editor.view.dom.querySelectorAll('a')].map((link) => link.getAttribute('href'));
  expect(links).toEqual([address, 'https://example.com/b']);
});

test('a pasted link loses the classes of its page, with which it could cover the whole window', async () => {
  const { editor } = await drawEditor();
  editor.view.pasteHTML(
    '<a href="https://a.example" class="fixed inset-0" rel="opener" target="_self">連結</a>',
  );
  // The class is gone, and the values of the page for `rel` and `target` are replaced by those of
  // the editor. The browser itself adds the slash when the address is read as a property.
  const { className, rel, target, href } = editor.view.dom.querySelector('a')!;
  expect([className, rel, target, href]).toEqual(['', 'noopener noreferrer', '_blank', 'https://a.example/']);
});

test('a pasted table keeps its structure if its cells contain other blocks, and no `span` makes it huge', async () => {
  const { editor } = await drawEditor();
  // Each of these becomes the single cell of its own row. Headings, items and the cells of an
  // inner table turn into lines, and numbered items keep their numbers as text, here from 3 on.
  // The picture goes below the table.
  const cells = [
    '<h2>標題</h2><ul><li>甲</li><li><p>乙</p></li></ul>',
    '圖<img src="/storage/1/a.png">',
    '<table><tr><td>丙</td><td>丁</td></tr></table>',
    '<ol start="3"><li><p>戊</p></li><li>己</li></ol>',
    '<pre>庚\n  辛</pre>',
  ];
  editor.view.pasteHTML(
    `<table border="1">${cells.map((cell) => `<tr><td>${cell}</td></tr>`).join('')}</table>`,
  );
  const [table, picture] = editor.state.doc.children;
  // `textContent` has no line break between the two lines of code, so just the two spaces of the
  // indentation show there.
  expect(table!.children.map((row) => row.firstChild!.children.map((line) => line.textContent))).toEqual([
    ['標題', '甲', '乙'],
    ['圖'],
    ['丙', '丁'],
    ['3. 戊', '4. 己'],
    ['庚  辛'],
  ]);
  expect(picture!.attrs.src).toBe('/storage/1/a.png');

  editor.commands.clearContent();
  // The editor would otherwise have to draw 50000 columns for two words.
  editor.view.pasteHTML('<table><tr><td colspan="50000">寬</td></tr><tr><td>窄</td></tr></table>');
  expect(editor.view.dom.querySelectorAll('td').length).toBeLessThan(200);

  // The editor fills all rows up to the longest one.
  const rowOf = (cells: number, span = 1) => `<tr>${`<td colspan="${span}">甲</td>`.repeat(cells)}</tr>`;
  // The first row is 20 cells of 100 columns each, which makes 2000 columns, and the second is 150
  // single cells. Filling the 100 short rows up to 150 cells would already make more than 15000,
  // so the editor has to stay far below that.
  for (const longRow of [rowOf(20, 100), rowOf(150)]) {
    editor.commands.clearContent();
    editor.view.pasteHTML(`<table>${longRow}${rowOf(1).repeat(100)}</table>`);
    expect(editor.view.dom.querySelectorAll('td').length).toBeLessThan(3000);
    // Splitting gives one part more than there are words, so this adds up to the cells of the long
    // row and the 100 short rows. That is 120 for the first row and 250 for the second. No word
    // may be lost to the limit.
    expect(editor.getText().match(/甲/g)).toHaveLength(longRow.split('甲').length + 99);
  }

  editor.commands.clearContent();
  // The first row is shorter than the second and is filled with an empty cell.
  editor.view.pasteHTML('<table><tr><th>姓名</th></tr><tr><td>王</td><td>編輯</td></tr></table>');
  expect(outlineOf(editor)[0]).toBe('table(row(姓名; ); row(王; 編輯))');

  editor.commands.clearContent();
  editor.view.pasteHTML(
    '<table><col width="76" span="2"><col width="20%"><tr><td>a</td><td>b</td><td>c</td></tr></table>',
  );
  const widths = editor.state.doc.firstChild!.firstChild!.children.map((cell) => cell.attrs.colwidth);
  // The first `col` counts for two columns, and its 76 pixels are raised to 100. A width in
  // percent is not taken over, so the third cell has none.
  expect(widths).toEqual([[100], [100], null]);
});
