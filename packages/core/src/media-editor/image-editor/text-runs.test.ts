/*
 * Checks how stored text HTML becomes paragraphs of styled runs, and how those runs are written
 * back as HTML. Most tests compare `textRunsOf` directly or through `wordsOf`, which drops the
 * styles so that only text, breaks and paragraph limits count. The tests for `safeTextHtml` and
 * `scaleFontSizes` cover the full way there and back.
 */
import { expect, test } from 'vitest';
import { LINE_BREAK, safeTextHtml, scaleFontSizes, textRunsOf } from './text-runs';

/** The text of each paragraph, with "/" for a line break. */
const wordsOf = (html: string) =>
  textRunsOf(html).map(({ pieces }) =>
    pieces.map((piece) => (piece === LINE_BREAK ? '/' : piece.text)).join(''),
  );

// The size stays 40 in the second run because only `px` sizes are read, so `2em` leaves the
// inherited size in place.
test('finds the style of each part of a text', () => {
  const html =
    '<p style="text-align: CENTER; font-size: 40px"><strong><em>春</em></strong>' +
    `<span style="color: #123456; font-size: 2em; FONT-FAMILY: &quot;Noto Serif TC&quot;, serif"><u><s>茶</s></u></span></p><p>&lt;五&gt;</p>`;
  const plain = {
    bold: false,
    italic: false,
    underline: false,
    strike: false,
    color: null,
    fontFamily: null,
  };
  expect(textRunsOf(html)).toEqual([
    {
      align: 'center',
      pieces: [
        { ...plain, text: '春', bold: true, italic: true, fontSize: 40 },
        {
          ...plain,
          text: '茶',
          underline: true,
          strike: true,
          color: '#123456',
          fontSize: 40,
          fontFamily: '"Noto Serif TC", serif',
        },
      ],
    },
    { align: null, pieces: [{ ...plain, text: '<五>', fontSize: null }] },
  ]);
});

// Blank text between paragraphs is dropped, but an empty `p` is kept. Unknown tags do not split
// loose text, hence `一二`. The `</p>` inside the script string closes nothing, since a dropped
// element is skipped up to its own closing tag.
test.each([
  ['沒有段落', ['沒有段落']],
  ['<p>一</p>\n <p></p><p>二<br>三</p>', ['一', '', '二/三']],
  ['<div>一</div><b>二</b><p>三<p>四', ['一二', '三', '四']],
  ['<p>1 < 2 && 3 > 2</p>', ['1 < 2 && 3 > 2']],
  ['<p>一<!-- <p>二</p> -->三</p><p title="a > b">四</p>', ['一三', '四']],
  ['<p>一<script>alert("</p>")</script><svg><text>二</text></svg><style>p{}</style>三</p>', ['一三']],
  ['<p>一<svg/>二</p>', ['一二']],
  ['<p>一<span never ends', ['一']],
])('reads %s', (html, words) => {
  expect(wordsOf(html)).toEqual(words);
});

test('a stored text cannot run a script or load anything', () => {
  const hostile =
    `<p onclick="alert(1)" style="background: url(https://a.example/b); color: red">茶<img src=x onerror=alert(1)>` +
    `<a href="javascript:alert(1)">葉</a><iframe srcdoc="<script>alert(1)</script>"></iframe></p>` +
    `<p><span style="color: red&quot; onclick=&quot;alert(1)">蛋</span>&lt;img src=x&gt;</p>`;
  const safe = safeTextHtml(hostile);
  // The entities in the `style` value are read as quotes and must be escaped again here, or the
  // value would end early and `onclick` would become an attribute.
  expect(safe).toBe(
    '<p><span style="color: red;">茶</span><span style="color: red;">葉</span></p>' +
      '<p><span style="color: red&quot; onclick=&quot;alert(1);">蛋</span>&lt;img src=x&gt;</p>',
  );
  expect(safeTextHtml(safe)).toBe(safe);
});

// Each `p` closes the one before, so the stack stays short. The unclosed `s` tags stop at the
// depth limit, which bounds the search for every unmatched `</u>`, and without text they give no
// paragraph.
test.each<[string, number]>([
  ['<p>'.repeat(50_000), 50_000],
  ['<s>'.repeat(30_000) + '</u>'.repeat(20_000), 0],
  ['<'.repeat(200_000), 1],
  ['<p "'.repeat(50_000), 1],
])('a text that was made to be slow to parse is read only once (%#)', (html, paragraphs) => {
  expect(textRunsOf(html)).toHaveLength(paragraphs);
});

test('scaling changes every font size, and adds one to text that has none', () => {
  const html = '<p style="font-size: 20px">大<span style="font-size: 10px">小</span></p><p>Hello</p>';
  const sizes = (factor: number) =>
    textRunsOf(scaleFontSizes(html, factor, 24)).flatMap(({ pieces }) =>
      pieces.map((piece) => (piece === LINE_BREAK ? null : piece.fontSize)),
    );
  expect(sizes(2)).toEqual([40, 20, 48]);
  // 24.6, 12.3 and 29.52 are rounded to whole pixels; the last comes from the default of 24.
  expect(sizes(1.23)).toEqual([25, 12, 30]);
  expect(sizes(0.1)).toEqual([8, 8, 8]);
  expect(sizes(1000)).toEqual([1000, 1000, 1000]);
});
