import { expect, test } from 'vitest';
import { parseWidth, widthFromDrag } from '../nodes/image/image-block-rules';
import { shouldPasteAsMarkdown } from './clipboard/markdown-paste';
import { autoScrollStep } from './edge-scroll';
import { completeAddress } from './link-commands';
import { BASE_SLASH_ITEMS, filterSlashItems } from './slash-items';

const TABLE = 'a | b\n--- | ---';

test.each([
  ['', '# 標題', true],
  ['<meta><div><span>x</span><br></div>', '前言\r\n  2) 第二', true],
  ['', '> 引用', true],
  ['', '~~~', true],
  ['', '* * *', true],
  ['', '很**重要**', true],
  ['', '執行 `ls`', true],
  ['', '[茶](https://example.com)', true],
  ['', '*一顆星* 與 __init__，#標籤 -5 度', false],
  ['<h1>x</h1>', '# 標題', false],
  ['<ul><li>x', TABLE, true],
  ['<PRE>x', TABLE, false],
])('pasted with the HTML %j, the text %j is read as Markdown: %s', (html, text, expected) => {
  expect(shouldPasteAsMarkdown(html, text)).toBe(expected);
});

test.each([
  [' example.com/a?b=c:d ', 'https://example.com/a?b=c:d'],
  ['example.com:8080/a', 'https://example.com:8080/a'],
  ['http://example.com', 'http://example.com'],
  ['/document/plan', '/document/plan'],
  ['lin@example.com', 'mailto:lin@example.com'],
  ['tel:0223456789', 'tel:0223456789'],
  ['javascript:alert(1)', null],
  ['java\tscript:alert(1)', null],
  [' ', null],
])('completes the address %j, unless it is unsafe or empty', (typed, expected) => {
  expect(completeAddress(typed)).toBe(expected);
});

test('the width of a picture is only read if it is in pixels, and a drag keeps it between the limits', () => {
  expect(['320px', '320', '300.5px', '100%', '20em', 'auto', '', null].map(parseWidth)).toEqual([
    320,
    320,
    300,
    null,
    null,
    null,
    null,
    null,
  ]);
  expect([
    widthFromDrag(400, 50.5, 'right', 80, 600),
    widthFromDrag(400, 50, 'left', 80, 600),
    widthFromDrag(400, 900, 'right', 80, 600),
    widthFromDrag(400, 900, 'left', 80, 600),
    widthFromDrag(60, 0, 'right', 80, 60),
  ]).toEqual([451, 350, 600, 80, 80]);
});

test('a drag scrolls faster near the edge, and never scrolls a short element', () => {
  expect([-50, 39, 40, 200, 360, 380, 999].map((y) => autoScrollStep(y, 0, 400))).toEqual([
    -18, -1, 0, 0, 0, 9, 18,
  ]);
  expect([autoScrollStep(0, 0, 80), autoScrollStep(390, 0, 400, 40, 6)]).toEqual([0, 5]);
});

test('finds blocks by their title or a search word, even in full-width letters', () => {
  const keysFor = (query: string) => filterSlashItems(BASE_SLASH_ITEMS, query).map(({ key }) => key);
  expect(['標題', 'TODO', 'ｈ２', '沒有'].map(keysFor)).toEqual([
    ['h1', 'h2', 'h3'],
    ['checklist'],
    ['h2'],
    [],
  ]);
  expect(keysFor('')).toHaveLength(16);
});
