/*
 * Checks that a body survives being written as Markdown by `markdownOf` and read back by
 * `bodyOfMarkdown`. The bodies in `SAME` must return unchanged, attributes included. The other
 * tests take bodies that Markdown cannot hold in full, and pin down what is simplified or dropped.
 */
import type { BodyNode } from '@velmora/core/document/body-doc';
import { expect, test } from 'vitest';
import {
  bullets,
  codeBlock,
  doc,
  heading,
  link,
  marked,
  numbered,
  paragraph,
  quote,
  table,
  tasks,
} from './blocks';
import { bodyOfMarkdown, markdownOf } from './markdown-body';

/**
 * Each key becomes a test's name. Many texts would change meaning if written unescaped: `---`
 * under a line of text makes that line a heading, `|` ends a table cell, and three backticks close
 * a code block.
 */
const SAME: Record<string, BodyNode[]> = {
  'words that look like marks': [
    paragraph('1. 不是清單'),
    paragraph('- 也不是'),
    paragraph('# 不是標題'),
    paragraph('a*b*c_d_ [x](y) <b> `z` ~~w~~ &amp; C:\\temp'),
    paragraph('寫信到 lin@atrium.example 或看 https://books.example/a_b'),
    paragraph('第一行', { type: 'hardBreak' }, '- 第二行'),
    paragraph('2026年。', { type: 'hardBreak' }, '---'),
  ],
  marks: [
    paragraph('很', marked('重要', 'bold'), '，', marked('「真的」', 'bold'), marked(' 斜 ', 'italic'), '。'),
    paragraph(marked('a`b', 'code'), '和', link('連結', 'https://books.example/(1)')),
  ],
  blocks: [
    heading(2, '上架前'),
    bullets('甲', ['乙', bullets('丙', '丁')]),
    numbered('一', '二'),
    tasks({ 貼標籤: true, 拍照: false }),
    quote('引用'),
    codeBlock('ts', 'const a = 1;', '', '```'),
    { type: 'horizontalRule' },
    table(['書', '價'], ['潮間帶', '480|500']),
    paragraph('尾'),
  ],
  'an empty line': [paragraph('上'), paragraph(), paragraph('下')],
};

test.each(Object.entries(SAME))('%s are read as they were written', (_, blocks) => {
  expect(bodyOfMarkdown(markdownOf(doc(...blocks)))).toEqual(doc(...blocks));
});

test('a cell that spans others leaves each column in its place', () => {
  const cell = (words: string, attrs = {}): BodyNode => ({
    type: 'tableCell',
    attrs,
    content: [paragraph(words)],
  });
  // 客戶 covers columns 1 and 2, so 金額 belongs in column 3. 甲 covers column 1 of two rows, so 丙
  // starts in column 2. The expected table fills the covered places with empty cells.
  const rows = [
    [cell('客戶', { colspan: 2 }), cell('金額')],
    [cell('甲', { rowspan: 2 }), cell('乙'), cell('1')],
    [cell('丙'), cell('2')],
  ];
  const merged = { type: 'table', content: rows.map((content) => ({ type: 'tableRow', content })) };
  // The first row comes back as header cells, although its source cells are plain ones.
  expect(bodyOfMarkdown(markdownOf(doc(merged)))).toEqual(
    doc(table(['客戶', '', '金額'], ['甲', '乙', '1'], ['', '丙', '2'])),
  );
});

test('a picture becomes its address, and bookmarks and empty lines at the end are left out', () => {
  const body = doc(
    { type: 'image', attrs: { src: 'https://books.example/cover.png' } },
    { type: 'bookmark', attrs: { url: 'https://books.example' } },
    paragraph('完'),
  );
  // The picture's address returns as plain words, not as a link or an image.
  expect(bodyOfMarkdown(markdownOf(body))).toEqual(
    doc(paragraph('https://books.example/cover.png'), paragraph('完')),
  );
  expect(markdownOf(doc(paragraph()))).toBe('');
  // An empty paragraph between others is written as `<br>`, whereas the one at the end leaves no
  // trace.
  expect(markdownOf(doc(paragraph('一'), paragraph(), paragraph('二'), paragraph()))).toBe(
    '一\n\n<br>\n\n二',
  );
});
