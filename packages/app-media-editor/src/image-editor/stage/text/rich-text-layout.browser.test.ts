/*
 * Checks the text layout against the browser's own. Each case lays out the same HTML twice, once
 * as a real element on the page and once with `layoutRichText`. Both results become lists of
 * numbers in the same order, the size of the whole box first and then one entry per run, so they
 * can be compared directly.
 */
import { textRunsOf } from '@velmora/core/media-editor/image-editor/text-runs';
import { expect, onTestFinished, test } from 'vitest';
import { fontOf, layoutRichText } from './rich-text-layout';
import { createTextMeasurer } from './text-measurer';

/** Returns the browser's own layout of the text: the size of its element, then the left, top and width of each run. */
function placesOnPage(html: string, fontSize: number): number[][] {
  const box = document.createElement('div');
  // The padding of 4, the least width of 50 and the line height of 1.5 repeat the layout's
  // constants. With `content-box` the 50 excludes the padding, so a short word gives a box 58 wide
  // on both sides.
  box.style.cssText =
    'position: absolute; left: 0; top: 0; box-sizing: content-box; padding: 4px; min-width: 50px; white-space: pre;' +
    `font: ${fontSize}px/1.5 sans-serif`;
  box.innerHTML = html;
  // Without the minimum height an empty paragraph would collapse, while the layout gives it one
  // line.
  for (const paragraph of box.querySelectorAll('p'))
    paragraph.style.cssText += '; margin: 0; min-height: 1.5em';
  document.body.append(box);
  onTestFinished(() => box.remove());

  const { width, height } = box.getBoundingClientRect();
  const places = [[width, height]];
  const words = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  while (words.nextNode()) {
    const range = document.createRange();
    range.selectNode(words.currentNode);
    const { left, top, width: runWidth } = range.getBoundingClientRect();
    places.push([left, top, runWidth]);
  }
  return places;
}

test.each([
  ['the first words of a new text', 24, '<p>點擊編輯文字</p>'],
  ['a short word', 24, '<p style="text-align: center">一</p><p style="text-align: right">二</p>'],
  ['empty lines', 15, '<p></p><p>a<br></p><p>b<br><br></p><p><br></p><p>c</p>'],
  [
    'sizes and fonts on one line',
    24,
    '<p style="text-align: center">春茶上市 Spring tea</p>' +
      '<p style="text-align: right"><span style="font-size: 61px; font-family: serif">特<strong>價</strong></span><em>only 三天</em></p>',
  ],
  [
    'a break inside a word',
    100,
    '<p><span style="font-size: 13px; font-family: monospace">sp<br>ring <span style="font-size: 37px">茶</span></span></p>',
  ],
])('lays out %s as the browser does while it is typed', (_, fontSize, html) => {
  const measure = createTextMeasurer();
  const defaults = { fontSize, fontFamily: 'sans-serif', color: '#000000', align: 'left' } as const;
  const { width, height, lines } = layoutRichText(textRunsOf(html), defaults, measure);
  // The rectangle of a text range starts at the top of its font, not of its line, so the ascent is
  // taken from the baseline.
  const runs = lines.flatMap(({ runs, baseline }) =>
    runs.map((run) => [run.x, baseline - measure('', fontOf(run)).ascent, run.width]),
  );
  const places = placesOnPage(html, fontSize);
  // Zero digits accept a difference of less than half a pixel.
  expect([[width, height], ...runs]).toEqual(
    places.map((numbers) => numbers.map((number) => expect.closeTo(number, 0))),
  );
});
