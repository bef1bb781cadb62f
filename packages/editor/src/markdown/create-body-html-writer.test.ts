/*
 * Tests the HTML writer alone, without a schema: its limit on costly texts and its treatment of
 * character references.
 */
import { expect, it } from 'vitest';
import { createBodyHtmlWriter } from './create-body-html-writer';

it('the writer throws for a text that would block the window for minutes', () => {
  const write = createBodyHtmlWriter();
  for (const costly of ['_a', 'a*']) expect(() => write(costly.repeat(100_000))).toThrow(/too long/);
  // The same writer refused two texts before, which must not affect this one.
  expect(write('一般的**文字**')).toBe('<p>一般的<strong>文字</strong></p>\n');
});

it('reads character references also in a line with columns', () => {
  const write = createBodyHtmlWriter();
  expect(write('R&amp;D <br> R&D')).toContain('R&amp;D <br> R&amp;D');
  expect(write('R&amp;D\tR&D')).toBe('<p>R&amp;D<span style="white-space: pre">\t</span>R&amp;D</p>\n');
});
