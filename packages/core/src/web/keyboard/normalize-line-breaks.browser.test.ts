/*
 * Copies text with a vertical tab and a line separator and pastes it as a person would, into a
 * multi-line and a single-line box, to check what arrives in each.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { normalizeLineBreaks } from './normalize-line-breaks';

test('a soft line break from an office program becomes a normal one in every text box', async () => {
  const stop = normalizeLineBreaks(document);
  const [source, box, line] = ['textarea', 'textarea', 'input'].map((name) =>
    document.body.appendChild(document.createElement(name)),
  ) as [HTMLTextAreaElement, HTMLTextAreaElement, HTMLInputElement];
  source.value = '第一行\v第二行\u2028第三行';
  source.select();
  await userEvent.copy();
  for (const each of [box, line]) {
    each.focus();
    await userEvent.paste();
  }
  // An `input` holds a single line, so the line feeds end up as spaces there.
  expect([box.value, line.value]).toEqual(['第一行\n第二行\n第三行', '第一行 第二行 第三行']);
  for (const each of [source, box, line]) each.remove();
  stop();
});
