/*
 * Checks how the body of a row is reduced to the few plain blocks that a card previews. The
 * helpers build document nodes, `blocksOf` wraps them into a document, and the result is compared
 * as plain data. The first test covers one node at a time. The second gives bodies that are
 * malformed, very long or very deep, and checks that the preview still comes back and stays small.
 */
import { expect, test } from 'vitest';
import type { BodyDoc } from '../../document/body-doc';
import { previewBlocksOf } from './preview-blocks';

const MEDIA = 'https://media.velmora.test/';
/**
 * Stands in for the caller's decision about which pictures may load: null means that the picture
 * is left out.
 */
const pictureSource = (src: string) => (src.startsWith(MEDIA) ? { src } : null);
/**
 * Each string becomes a text node of its own, so `line('潮', '間帶')` tests the joining.
 */
const words = (...texts: string[]) => texts.map((text) => ({ type: 'text', text }));
const line = (...texts: string[]) => ({ type: 'paragraph', content: words(...texts) });
/**
 * The cast lets the tests pass nodes that the type `BodyDoc` would refuse.
 */
const blocksOf = (...content: unknown[]) =>
  previewBlocksOf({ type: 'doc', content } as unknown as BodyDoc, pictureSource);

// A null in the last place means that no block is expected. The type `constructor` is a name that
// plain objects inherit, so a careless lookup by type would find something for it.
test.each<[string, object, object | null]>([
  ['joins the text nodes of a paragraph', line('潮', '間帶'), { kind: 'paragraph', text: '潮間帶' }],
  [
    'shows a line break as a space',
    { type: 'paragraph', content: [...words('一'), { type: 'hardBreak' }, ...words('二')] },
    { kind: 'paragraph', text: '一 二' },
  ],
  ['leaves out an empty paragraph', line('  '), null],
  [
    'shows a heading below level 3 as level 3',
    { type: 'heading', attrs: { level: 5 } },
    { kind: 'heading', level: 3, text: '' },
  ],
  [
    'accepts a heading level that is stored as text',
    { type: 'heading', attrs: { level: '2' } },
    { kind: 'heading', level: 2, text: '' },
  ],
  [
    'ticks an item only if its value is exactly true',
    {
      type: 'taskItem',
      attrs: { checked: 'true' },
      content: [line('買茶'), { type: 'taskList', content: [line('綠茶')] }],
    },
    { kind: 'taskItem', checked: false, text: '買茶 綠茶' },
  ],
  [
    'shows a table as one line of text',
    { type: 'table', content: [{ type: 'tableRow', content: [line('甲'), line('乙')] }] },
    { kind: 'text', text: '甲 乙' },
  ],
  [
    'shows the address of a bookmark without a title',
    { type: 'bookmark', attrs: { title: null, href: 'https://a.example' } },
    { kind: 'bookmark', label: 'https://a.example' },
  ],
  [
    'shows a picture if `pictureSource` returns an address for it',
    { type: 'image', attrs: { src: `${MEDIA}a.png` } },
    { kind: 'image', src: `${MEDIA}a.png` },
  ],
  [
    'leaves out a picture if `pictureSource` returns null',
    { type: 'image', attrs: { src: 'https://tracker.example/a.gif' } },
    null,
  ],
  ['leaves out a file without a name', { type: 'fileBlock', attrs: {} }, null],
  [
    'shows markup as plain text',
    line('<img src=x onerror=alert(1)>'),
    { kind: 'paragraph', text: '<img src=x onerror=alert(1)>' },
  ],
  [
    'shows only the text of a block with an unknown type',
    { type: 'constructor', content: words('字') },
    { kind: 'text', text: '字' },
  ],
])('a preview %s', (_, node, block) => {
  expect(blocksOf(node)).toEqual(block ? [block] : []);
});

test('a body of any shape, depth or length gives a short preview', () => {
  const wrong = [
    null,
    'text',
    7,
    [],
    { type: 'paragraph', content: 'no list' },
    { type: 'image', attrs: [] },
  ];
  // The malformed nodes vanish without an error, and the readable paragraph after them is kept.
  expect(blocksOf(...wrong, line('讀得到'))).toEqual([{ kind: 'paragraph', text: '讀得到' }]);
  expect(previewBlocksOf(null, pictureSource)).toEqual([]);

  const long = blocksOf(...Array.from({ length: 100_000 }, () => line('很長的內容')));
  // 100,000 paragraphs must give fewer than 100,000 characters, so the number of blocks has to be
  // limited. The next check limits the text of a single block.
  expect(JSON.stringify(long).length).toBeLessThan(100_000);
  expect(JSON.stringify(blocksOf(line('長'.repeat(1_000_000)))).length).toBeLessThan(10_000);

  let nested: object = line('最裡面');
  for (let depth = 0; depth < 5000; depth++) nested = { type: 'blockquote', content: [nested] };
  // Splitting gives one part more than there are matches, so a result below 20 allows at most 18
  // nested levels out of 5000.
  const depthOf = (text: string) => text.split('"children"').length;
  expect(depthOf(JSON.stringify(blocksOf(nested)))).toBeLessThan(20);
});
