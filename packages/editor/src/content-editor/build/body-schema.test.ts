/*
 * Checks the rules that bring content from outside, from storage or from a shared Yjs body into a
 * form that the editor's schema accepts, and what is later read out of such a document. Most tests
 * use one schema that is built once from the plain settings, and compare the printed form of a
 * document, so a lost or added node shows up as text. The tests for shared bodies and table repair
 * instead take the schema from an editor that is never attached to a page.
 */
import { Editor, getSchema } from '@tiptap/core';
import { Fragment } from '@tiptap/pm/model';
import { EditorState } from '@tiptap/pm/state';
import { fixTables } from '@tiptap/pm/tables';
import { initProseMirrorDoc, updateYFragment } from '@tiptap/y-tiptap';
import type { BodyNode } from '@velmora/core/document/body-doc';
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { writeMarkdown } from '../../markdown/write-markdown';
import { LONGEST_PAINTED, paintedSpans } from '../../nodes/code/code-block-paint';
import { editorBuildOptions } from './editor-build-options';
import { loadEditorLibs } from './editor-libs';
import { fittedBlocks } from './fitted-blocks';
import { createKeptLoad } from './kept-load';
import { startContent } from './start-content';

// This file runs without a browser, like the site when it creates the same schema.
const libs = await loadEditorLibs();
const settings = { placeholder: '', docMode: 'plain', extraExtensions: [] } as const;
const schema = getSchema(editorBuildOptions(libs, settings).extensions);

/**
 * The cast lets a test build nodes that the schema does not know or allow. Without further
 * arguments the content is an empty array, not a missing one.
 */
const node = (type: string, ...content: unknown[]) => ({ type, content }) as BodyNode;
const text = (words: string, ...marks: unknown[]) => ({ type: 'text', text: words, marks });
const line = (words: string) => node('paragraph', text(words));

test('the schema has the nodes and marks that the site writes', () => {
  expect(Object.keys(schema.nodes).sort().join(' ')).toBe(
    'blockquote bookmark bulletList codeBlock doc fileBlock hardBreak heading horizontalRule image listItem ' +
      'orderedList paragraph table tableCell tableHeader tableOfContents tableRow taskItem taskList text',
  );
  expect(Object.keys(schema.marks).sort()).toEqual(['bold', 'code', 'italic', 'link', 'strike', 'underline']);
  // Creating the node without attributes also proves that each has a default, because ProseMirror
  // throws for a missing attribute that has none.
  expect(schema.node('image').attrs).toEqual({
    src: null,
    alt: null,
    title: null,
    width: null,
    align: 'center',
  });
  expect([schema.nodes.tableCell!.spec.content, schema.nodes.taskItem!.spec.content]).toEqual([
    'paragraph+',
    'paragraph block*',
  ]);
});

// Unknown nodes are dropped with their text, so the quote around "callout" is left empty and gets
// the paragraph it requires. An unknown mark goes without its text, and empty text goes too,
// because ProseMirror does not allow empty text nodes.
test.each([
  [{ type: 'doc' }, 'doc(paragraph)'],
  [node('doc', node('blockquote', node('callout', line('a')))), 'doc(blockquote(paragraph))'],
  [node('doc', node('bulletList')), 'doc(bulletList(listItem(paragraph)))'],
  [node('doc', 'a', line('b'), null, 3, line('c')), 'doc(paragraph("b"), paragraph("c"))'],
  [
    node('doc', node('paragraph', text('a', { type: 'glow' }, 7, { type: 'bold' }))),
    'doc(paragraph(bold("a")))',
  ],
  [node('doc', node('paragraph', { type: 'pageLink' }, text(''), text('a'))), 'doc(paragraph("a"))'],
])('initial content keeps everything that the schema allows: %#', (body, expected) => {
  expect(schema.nodeFromJSON(startContent(body, schema)).toString()).toBe(expected);
});

test('valid initial content is used unchanged, invalid content leaves the body empty, and a shared body has none', () => {
  const body = node('doc', line('a'));
  // `toBe` compares identity, so even an equal copy would fail here.
  expect(startContent(body, schema)).toBe(body);
  expect([node('page'), 3, true, '<p>a</p>'].map((each) => startContent(each, schema))).toEqual([
    null,
    null,
    null,
    '<p>a</p>',
  ]);
  expect(editorBuildOptions(libs, { ...settings, docMode: 'collab', content: body })).not.toHaveProperty(
    'content',
  );
});

test('a successful load is kept, and a failed one is not', async () => {
  let tries = 0;
  const { load, loaded } = createKeptLoad(async () =>
    (tries += 1) === 1 ? Promise.reject(new Error('lost')) : { tries },
  );
  await expect(load()).rejects.toThrow('lost');
  expect(loaded()).toBeNull();
  // The first call after the failure runs the loader a second time, and the value 2 is kept. If
  // the next call ran it again, it would return 3.
  expect([await load(), await load(), loaded()]).toEqual([{ tries: 2 }, { tries: 2 }, { tries: 2 }]);
});

// A loose list item gets a list around it. The address of the link is refused despite its leading
// space and mixed case, but its text stays.
test.each([
  [[text('a'), node('listItem', line('b'))], '<paragraph("a"), bulletList(listItem(paragraph("b")))>'],
  [
    node('paragraph', text('a', { type: 'link', attrs: { href: ' JavaScript:alert(1)' } })),
    '<paragraph("a")>',
  ],
  [node('codeBlock', text('a', { type: 'bold' })), '<codeBlock("a")>'],
  [node('doc', node('widget', line('a')), line('b')), '<paragraph("b")>'],
  [42, '<>'],
])('JSON from outside is converted to what the schema allows: %#', (json, expected) => {
  expect(fittedBlocks(json, schema).toString()).toBe(expected);
});

function schemaOfEditor() {
  const content = node('doc', line('a'));
  return new Editor({ element: null, ...editorBuildOptions(libs, { ...settings, content }) }).schema;
}

// The second object holds only the attributes that must differ from the written ones. Numbers in
// strings are converted, a span is kept between 1 and 1000, and an unusable width becomes 0.
test.each([
  [{ colspan: 2, rowspan: 1, colwidth: [120, 0] }, {}],
  [
    { colspan: '2', rowspan: '1', colwidth: '120' },
    { colspan: 2, rowspan: 1, colwidth: [120] },
  ],
  [
    { colspan: 100_000_000, rowspan: -1, colwidth: [null, -5] },
    { colspan: 1000, rowspan: 1, colwidth: [0, 0] },
  ],
])('a shared body keeps a table cell with the numbers %j', (written, drawn) => {
  const ofEditor = schemaOfEditor();
  const body = new Y.Doc().getXmlFragment('body');
  const [table, row, cell, words] = ['table', 'tableRow', 'tableCell', 'paragraph'].map(
    (name) => new Y.XmlElement(name),
  );
  for (const [name, value] of Object.entries(written)) cell!.setAttribute(name, value as string);
  words!.insert(0, [new Y.XmlText('早班')]);
  cell!.insert(0, [words!]);
  row!.insert(0, [cell!]);
  table!.insert(0, [row!]);
  body.insert(0, [table!]);

  const { doc, meta } = initProseMirrorDoc(body, ofEditor);
  expect(doc.firstChild!.firstChild?.firstChild?.attrs).toMatchObject({ ...written, ...drawn });
  // The Yjs binding deletes an element from the shared body if it cannot create its node, so the
  // text must still be there after the document was read.
  expect(body.toJSON()).toContain('早班');

  // After a letter was typed in the cell, only the wrong numbers are corrected. Others may be changing the right ones.
  const rewritten: string[] = [];
  body.observeDeep((events) => events.forEach(({ keys }) => rewritten.push(...keys.keys())));
  // Table, row, cell and paragraph each open with one position, so 4 is just before the first
  // character.
  updateYFragment(body.doc!, body, EditorState.create({ doc }).tr.insertText('晚', 4).doc, meta);
  expect(rewritten).toEqual(Object.keys(drawn));
});

test('a table can be repaired if one person merged its first row while another set the width of a column', () => {
  const cell = (colspan: number, colwidth: number[] | null) => ({
    ...node('tableCell', line('早班')),
    attrs: { colspan, colwidth },
  });
  const rows = [[cell(3, [150])], [cell(1, [150]), cell(1, null), cell(1, [200])]];
  const table = node('table', ...rows.map((cells) => node('tableRow', ...cells)));
  const state = EditorState.create({ doc: schemaOfEditor().nodeFromJSON(node('doc', table)) });
  // The merged cell spans three columns but has one width. The repair takes the others from the
  // row below: 150, 0 for the column without a width, and 200.
  expect(fixTables(state)?.doc.nodeAt(2)?.attrs.colwidth).toEqual([150, 0, 200]);
});

test('files and bookmarks are written to Markdown as links', () => {
  const body = node(
    'doc',
    { type: 'fileBlock', attrs: { href: '/storage/1/a (1).pdf', name: '報價[新].pdf' } },
    { type: 'bookmark', attrs: { href: 'https://example.com', title: '茶' } },
  );
  // An unescaped bracket or parenthesis could end the link's text or address too early.
  expect(writeMarkdown(schema.nodeFromJSON(body))).toBe(
    '[報價\\[新\\].pdf](/storage/1/a%20\\(1\\).pdf)\n\n[茶](https://example.com)',
  );
});

test('code of a known language is coloured from its first character, unless it is too long', () => {
  // The paragraph "ab" takes positions 0 to 4 and the code block opens at 4, so its first
  // character is at 5.
  const spansOf = (language: string | null, code: string) =>
    paintedSpans(
      schema.node(
        'doc',
        null,
        Fragment.fromJSON(schema, [line('ab'), { ...node('codeBlock', text(code)), attrs: { language } }]),
      ),
    );
  expect(spansOf('JSON', 'true')).toEqual([{ from: 5, to: 9, style: 'color:var(--cm-tok-number)' }]);
  expect(spansOf('tsx', 'type A = 1')[0]).toMatchObject({ to: 9, style: 'color:var(--cm-tok-keyword)' });
  // "constructor" is inherited by every plain object, so a careless lookup by name would find
  // something for it.
  expect([spansOf('python', 'true'), spansOf(null, 'true'), spansOf('constructor', 'true')]).toEqual([
    [],
    [],
    [],
  ]);
  expect(
    [LONGEST_PAINTED, LONGEST_PAINTED + 1].map((length) => spansOf('js', '1'.repeat(length)).length),
  ).toEqual([1, 0]);
});
