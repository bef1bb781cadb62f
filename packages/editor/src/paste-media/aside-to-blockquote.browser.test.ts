/*
 * Checks in a browser which pasted callouts become quotes and which HTML comes back unchanged,
 * comparing exact strings.
 */
import { expect, test } from 'vitest';
import { asideToBlockquote } from './aside-to-blockquote';

const [OPEN, CLOSE] = ['&lt;aside&gt;', '&lt;/aside&gt;'];
const quote = (inner: string) => `<blockquote>${inner}</blockquote>`;

// A mark split over `b` and `i` still counts, and an empty box disappears together with its marks.
test.each([
  ['<aside class="x"><p>a</p><aside>b</aside></aside>', quote(`<p>a</p>${quote('b')}`)],
  [`<p>${OPEN}<br>a</p><p>b</p><p>c<br>${CLOSE}</p><p>d</p>`, `${quote('<p>a</p><p>b</p><p>c</p>')}<p>d</p>`],
  [`<p>${OPEN}</p><p>a</p><p>${CLOSE}</p><p>${OPEN}b${CLOSE}</p>`, quote('<p>a</p>') + quote('<p>b</p>')],
  [`<p><b>&lt;&nbsp;ASIDE</b><i>&gt; a</i>${CLOSE}</p>`, quote('<p><i>a</i></p>')],
  [`<p>${OPEN}</p><p>${CLOSE}</p><p>a</p>`, '<p>a</p>'],
])('turns the callout in %s into a quote', (html, expected) => {
  expect(asideToBlockquote(html)).toBe(expected);
});

// `<P>no box` would come back as `<p>no box</p>` if it were parsed, so it proves the early return.
test.each([
  `<p>${OPEN} is a tag</p><p>b</p>`,
  `<p><img>${OPEN}a</p><p>${CLOSE}</p>`,
  `<div><p>x</p><p>${OPEN}</p><p>a</p><p>${CLOSE}</p><p>y</p></div>`,
  '<P>no box',
])('does not change %s', (html) => {
  expect(asideToBlockquote(html)).toBe(html);
});
