/*
 * Checks the way from Markdown to a body and back with the editor's own schema, in a browser
 * because reading needs its `DOMParser`. The first table only reads. The second writes a document,
 * compares the exact Markdown, and reads that again. The tests after them cover addresses, very
 * large texts and the CommonMark examples, for which the words that survive matter more than the
 * exact structure.
 */
import { getSchema } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import spec from 'commonmark-spec/spec.txt?raw';
import { expect, test } from 'vitest';
import { editorBuildOptions } from '../content-editor/build/editor-build-options';
import { loadEditorLibs } from '../content-editor/build/editor-libs';
import { readMarkdown } from './read-markdown';
import { writeMarkdown } from './write-markdown';

const settings = { placeholder: '', docMode: 'plain', extraExtensions: [] } as const;
/**
 * Must be ready before the tables below, because their rows create nodes with it while the tests
 * are still being collected.
 */
const schema = getSchema(editorBuildOptions(await loadEditorLibs(), settings).extensions);

function read(markdown: string): Node {
  const doc = schema.topNodeType.create(null, readMarkdown(markdown, schema));
  // `create` accepts content of any kind, so without this check a body that breaks the schema's
  // rules would go unnoticed.
  doc.check();
  return doc;
}

// The second column is what ProseMirror prints inside `doc(…)`: a mark is wrapped around its text,
// and a block without parentheses is empty. Attributes are not printed, so `link("a")` says
// nothing about the address and `heading("a")` nothing about the level.
test.each([
  ['報價**（含稅）**是', 'paragraph("報價", bold("（含稅）"), "是")'],
  ['2**(3)**2', 'paragraph("2**(3)**2")'],
  ['- 合計\t\t100  元\n  <二', 'bulletList(listItem(paragraph("合計\\t\\t100  元", hardBreak, "<二")))'],
  ['一\n二', 'paragraph("一", hardBreak, "二")'],
  ['看 https://example.com，再說', 'paragraph("看 ", link("https://example.com"), "，再說")'],
  ['前 ![圖](https://example.com/a.png) 後', 'paragraph("前"), image, paragraph("後")'],
  ['[![圖](/a.png)](/b) [![圖](/a.png)](/b)', 'image, image'],
  ['**`a`**', 'paragraph(code("a"))'],
  ['[看 `a`](/b)', 'paragraph(link("看 a"))'],
  ['[a](javascript:alert(1))', 'paragraph("a")'],
  [
    'Vec<T> &copy;&nbsp;<u>a</u> <b> <!-- b -->',
    'paragraph("Vec<T> ©\u00a0", underline("a"), " <b> <!-- b -->")',
  ],
  ['# a\n\nb\n\n\n\n---\n\nc', 'heading("a"), paragraph("b"), paragraph, horizontalRule, paragraph("c")'],
  ['- ```\n  a\n  ```', 'bulletList(listItem(paragraph, codeBlock("a")))'],
  [
    '- 安裝\n\n    ```sh\n    npm install\n    ```\n\n- 完成',
    'bulletList(listItem(paragraph("安裝"), codeBlock("npm install")), listItem(paragraph("完成")))',
  ],
  ['---\ntitle: 週報\ntags:\n  - 書\n---\n# a', 'codeBlock("title: 週報\\ntags:\\n  - 書"), heading("a")'],
  ['---\n\na: b\n\n---', 'horizontalRule, paragraph("a: b"), horizontalRule'],
  [
    '見[^1]與[a]\n\n[^1]: 註腳內容\n\n[a]: /b',
    'paragraph("見[^1]與", link("a")), paragraph("[^1]: 註腳內容")',
  ],
  ['# a\n<script>\nb(`<i>`);\n</script>', 'heading("a"), codeBlock("<script>\\nb(`<i>`);\\n</script>")'],
  ['- \\\\nas01\\公用\\a', 'bulletList(listItem(paragraph("\\\\\\\\nas01\\\\公用\\\\a")))'],
  ['PS. 傘\n\nQ. a\nA. b', 'paragraph("PS. 傘"), paragraph("Q. a", hardBreak, "A. b")'],
  ['0912345678. a', 'paragraph("0912345678. a")'],
  ['1. a\n2.\n3. b', 'orderedList(listItem(paragraph("a")), listItem(paragraph), listItem(paragraph("b")))'],
  [
    '- [x] a\n  1. b\n- [ ]',
    'taskList(taskItem(paragraph("a"), orderedList(listItem(paragraph("b")))), taskItem(paragraph))',
  ],
  ['1. a\n   - [ ] b', 'orderedList(listItem(paragraph("a"), taskList(taskItem(paragraph("b")))))'],
  [
    '1. a\n2. b\n二、討論\n1. c\n決議',
    'orderedList(listItem(paragraph("a")), listItem(paragraph("b"))), paragraph("二、討論"), ' +
      'orderedList(listItem(paragraph("c"))), paragraph("決議")',
  ],
  ['- a\n- [ ] b', 'bulletList(listItem(paragraph("a"))), taskList(taskItem(paragraph("b")))'],
  [
    '|a|\n|-|\n|![](/storage/1/a.png)|',
    'table(tableRow(tableHeader(paragraph("a"))), tableRow(tableCell(paragraph))), image',
  ],
])('reads the Markdown %j', (markdown, expected) => {
  expect(read(markdown).toString()).toBe(`doc(${expected})`);
});

/**
 * `schema.node` checks the content, unlike `create`, so a row that is built wrongly throws at
 * once.
 */
const block = (type: string, ...content: Node[]) => schema.node(type, null, content);
/**
 * Without words this is an empty paragraph, because ProseMirror allows no empty text node.
 */
const line = (...words: string[]) => block('paragraph', ...words.map((each) => schema.text(each)));
const marked = (words: string, ...marks: string[]) =>
  schema.text(
    words,
    marks.map((mark) => schema.mark(mark)),
  );

// Tags stand where stars would not be recognised. In `1<strong>2</strong>3`, the characters around
// the start of the mark are "1" and "2", and two digits rule out stars. In `<em>b.</em>c3`, the
// mark ends with a full stop and a letter follows. But `**a。**` keeps its stars, because a space
// follows.
test.each([
  [line('# a'), '\\# a'],
  [line('1. a'), '1\\. a'],
  [line('- a'), '\\- a'],
  [line('---'), '\\---'],
  [block('taskList', block('taskItem', line('\u00a0a'))), '- [ ] &#160;a'],
  [line('2 * 3 [x] a_b &amp; <b>'), '2 \\* 3 \\[x\\] a_b &amp;amp; \\<b>'],
  [block('codeBlock', schema.text('```\na')), '````\n```\na\n````'],
  [
    block(
      'blockquote',
      block('paragraph', schema.text('a'), schema.node('hardBreak'), schema.text('b')),
      line('\\\\nas\\c'),
    ),
    '> a  \n> b\n>\n> \\\\\\\\nas\\\\c',
  ],
  [block('orderedList', block('listItem', line()), block('listItem', line('a'))), '1.\n2. a'],
  [block('paragraph', schema.text('a', [schema.mark('link', { href: '/a b.pdf' })])), '[a](/a%20b.pdf)'],
  [block('paragraph', marked('（含稅）', 'bold'), marked('是')), '**（含稅）**是'],
  [block('paragraph', marked('1'), marked('2', 'bold'), marked('3')), '1<strong>2</strong>3'],
  [
    block(
      'paragraph',
      marked('a。', 'bold'),
      marked(' '),
      marked('b.', 'italic'),
      marked('c3'),
      marked('4', 'italic'),
    ),
    '**a。** <em>b.</em>c3<em>4</em>',
  ],
])('writes %s so that reading it results in the same content', (content, markdown) => {
  const doc = schema.topNodeType.create(null, content);
  expect(writeMarkdown(doc)).toBe(markdown);
  expect(wordsOf(read(markdown))).toBe(wordsOf(doc));
  // This also compares the marks and the exact spaces, which `wordsOf` ignores. An attribute, such
  // as the address `/a b.pdf`, is only covered by the comparison with the expected Markdown.
  expect(read(markdown).toString()).toBe(doc.toString());
});

test('writes two lines of code in a paragraph as two', () => {
  // The break has the code mark too, so all three nodes share it. If the writer took them as one
  // piece of code, the break would be lost.
  const lineBreak = schema.node('hardBreak', null, undefined, [schema.mark('code')]);
  const code = block('paragraph', marked('a', 'code'), lineBreak, marked('b', 'code'));
  expect(writeMarkdown(schema.topNodeType.create(null, code))).toBe('`a`  \n`b`');
});

/**
 * The spaces stand for the borders of blocks and for nodes without text, so that words on both
 * sides of a border or a picture do not merge.
 */
const wordsOf = (doc: Node) => doc.textBetween(0, doc.content.size, ' ', ' ').replace(/\s+/g, ' ').trim();

// An address stays bare only if escaping does not change it and the reader would find the same
// end. Otherwise it is written as `[…](…)`. A "!" directly before it is escaped, or that link
// would become a picture.
test.each([
  '看 https://a.tw/b_c，共3*4*5',
  '急！https://a.tw/b*** c',
  '看 https://例子.台灣/b_c_，和 https://*例*',
  '看!https://a.tw/b[1] <https://a.tw/b>',
  '1www.a.tw/[a](b)',
])('keeps the text around an address without a link text: %j', (words) => {
  const doc = schema.topNodeType.create(null, line(words));
  // Only the words are compared, because the address may come back with a link mark that the
  // original did not have.
  expect(wordsOf(read(writeMarkdown(doc)))).toBe(words);
});

// If the time grew with the square of the number of cells or pictures, each text would take more than half a minute.
test.each([
  ['cells in a row', `<table><tr>${'<td>a</td>'.repeat(16_000)}</tr></table>`],
  ['pictures in a line', '![](/a.png)'.repeat(32_000)],
])('reads thousands of %s without freezing the window', { timeout: 20_000 }, (_, markdown) => {
  // A picture counts as 1, so 32,000 of them just pass this limit, and a text that was cut short
  // would not. A cell with a paragraph and one letter counts as 5.
  expect(readMarkdown(markdown, schema).size).toBeGreaterThan(30_000);
});

/**
 * Returns the words of a text. Stars are ignored, because a star before a digit stays in the text of a body, unlike in
 * CommonMark.
 */
const wordListOf = (text: string) => text.replaceAll('*', '').match(/[\p{L}\p{N}]+/gu) ?? [];

/** The examples of CommonMark: each has a text and the expected HTML. */
const EXAMPLES = [...spec.matchAll(/^`{32} example\n([^]*?)^\.\n([^]*?)^`{32}$/gm)].map(
  ([, markdown, html]) => ({
    markdown: markdown!.replaceAll('→', '\t'),
    html: html!.replaceAll('→', '\t'),
  }),
);

test('loses no word of the CommonMark examples, when they are read and when they are written and read again', () => {
  // If the pattern no longer matched the specification, there would be no examples, and the test
  // would pass without checking anything.
  expect(EXAMPLES.length).toBeGreaterThan(600);
  const faults = EXAMPLES.filter(({ markdown, html }) => {
    const doc = read(markdown);
    // `textContent` puts nothing between blocks, so `<p>a</p><p>b</p>` would give the single word
    // "ab". A space before each tag prevents that. The four inline tags get none, because a word
    // can continue through them, as in `a<em>b</em>`.
    const page = new DOMParser().parseFromString(
      html.replace(/<(?!\/?(?:a|em|strong|code)\b)/g, ' <'),
      'text/html',
    );
    const kept = new Set(wordListOf(wordsOf(doc)));
    // The order and number of the words are not compared here, because a set only tells whether a
    // word occurs at all. The round trip below does compare them.
    const losesWords = wordListOf(page.body.textContent).some((word) => !kept.has(word));
    return losesWords || wordsOf(read(writeMarkdown(doc))) !== wordsOf(doc);
  });
  // Comparing with an empty list shows the Markdown and HTML of the failing examples together, not
  // just the first.
  expect(faults).toEqual([]);
});
