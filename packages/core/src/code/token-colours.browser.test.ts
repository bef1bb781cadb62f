/*
 * Checks in a real browser that token colours come out the same by both routes. One route is the
 * editor, where the theme styles a class on each token; the other is `highlightTree`, whose
 * classes `tokenStyleOf` turns into an inline style. Both read the same CSS variables from a
 * shared wrapper, so the computed styles can be compared directly.
 */
import { javascriptLanguage } from '@codemirror/lang-javascript';
import { forceParsing } from '@codemirror/language';
import { EditorView } from '@codemirror/view';
import { highlightTree } from '@lezer/highlight';
import { afterEach, expect, test } from 'vitest';
import { tokenColouring } from './token-colouring';
import { tokenStyleOf, TOKEN_COLOUR_CLASS, TOKEN_COLOURS, TOKEN_HIGHLIGHTER } from './token-colours';

afterEach(() => document.body.replaceChildren());

test('if several colours match, the first in the list wins, and a token without a colour gets no style', () => {
  // The order of the list decides, not the order of the classes in the text: the name entry stands
  // before the fn entry.
  expect(tokenStyleOf('cm-tok-fn cm-tok-name')).toBe('color:var(--cm-tok-name)');
  expect(tokenStyleOf('cm-tok-comment')).toBe('color:var(--cm-tok-comment);font-style:italic');
  expect([tokenStyleOf(''), tokenStyleOf('cm-line')]).toEqual(['', '']);
});

test('every colour is defined for the light and the dark theme', () => {
  for (const { variable, light, dark } of TOKEN_COLOURS) {
    expect(light).toMatch(new RegExp(`^\\[${variable}:var\\(--color-[a-z0-9-]+\\)\\]$`));
    expect(dark).toMatch(new RegExp(`^dark:\\[${variable}:var\\(--color-[a-z0-9-]+\\)\\]$`));
  }
});

test('a token looks the same inside and outside a code box', () => {
  const code = 'const total = rows.reduce(sum, 0) // 合計';
  const wrapper = document.createElement('div');
  wrapper.className = TOKEN_COLOUR_CLASS;
  // Each colour gets its own red value by position, so keyword, the first entry, is rgb(1, 0, 0)
  // and comment, the sixth, is rgb(6, 0, 0).
  for (const [at, { variable }] of TOKEN_COLOURS.entries()) {
    wrapper.style.setProperty(variable, `rgb(${at + 1}, 0, 0)`);
  }
  document.body.append(wrapper);
  const box = new EditorView({
    doc: code,
    extensions: [javascriptLanguage, tokenColouring],
    parent: wrapper,
  });
  // On a busy machine, the editor may not have parsed the whole text yet.
  forceParsing(box, code.length, 10_000);

  const looks = (element: Element) => {
    const { color, fontStyle } = getComputedStyle(element);
    return `${element.textContent} ${color} ${fontStyle}`;
  };
  const inBox = [...box.contentDOM.querySelectorAll('.cm-line span')].map(looks);
  const outside: string[] = [];
  highlightTree(javascriptLanguage.parser.parse(code), TOKEN_HIGHLIGHTER, (from, to, classes) => {
    const span = document.createElement('span');
    span.style.cssText = tokenStyleOf(classes);
    span.textContent = code.slice(from, to);
    // The span must be in the document, under the wrapper, before its style is computed, or the
    // variables would not resolve.
    wrapper.append(span);
    outside.push(looks(span));
  });
  box.destroy();

  expect(inBox).toContain('const rgb(1, 0, 0) normal');
  expect(inBox).toContain('// 合計 rgb(6, 0, 0) italic');
  expect(inBox).toEqual(outside);
});
