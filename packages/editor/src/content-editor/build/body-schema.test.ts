import { getSchema } from '@tiptap/core';
import { Fragment } from '@tiptap/pm/model';
import type { BodyNode } from '@velmora/core/document/body-doc';
import { expect, test } from 'vitest';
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

const node = (type: string, ...content: unknown[]) => ({ type, content }) as BodyNode;
const text = (words: string, ...marks: unknown[]) => ({ type: 'text', text: words, marks });
const line = (words: string) => node('paragraph', text(words));

test('the schema has the nodes and marks that the site writes', () => {
  expect(Object.keys(schema.nodes).sort().join(' ')).toBe(
    'blockquote bookmark bulletList codeBlock doc fileBlock hardBreak heading horizontalRule image listItem ' +
      'orderedList paragraph table tableCell tableHeader tableOfContents tableRow taskItem taskList text',
  );
  expect(Object.keys(schema.marks).sort()).toEqual(['bold', 'code', 'italic', 'link', 'strike', 'underline']);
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
  expect([await load(), await load(), loaded()]).toEqual([{ tries: 2 }, { tries: 2 }, { tries: 2 }]);
});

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

test('files and bookmarks are written to Markdown as links', () => {
  const body = node(
    'doc',
    { type: 'fileBlock', attrs: { href: '/storage/1/a (1).pdf', name: '報價[新].pdf' } },
    { type: 'bookmark', attrs: { href: 'https://example.com', title: '茶' } },
  );
  expect(writeMarkdown(schema.nodeFromJSON(body))).toBe(
    '[報價\\[新\\].pdf](/storage/1/a%20\\(1\\).pdf)\n\n[茶](https://example.com)',
  );
});

test('code of a known language is coloured from its first character, unless it is too long', () => {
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
  expect([spansOf('python', 'true'), spansOf(null, 'true'), spansOf('constructor', 'true')]).toEqual([
    [],
    [],
    [],
  ]);
  expect(
    [LONGEST_PAINTED, LONGEST_PAINTED + 1].map((length) => spansOf('js', '1'.repeat(length)).length),
  ).toEqual([1, 0]);
});
