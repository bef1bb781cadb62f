/*
 * Checks that a stored text survives the way into the text editor and back. `throughEditor`
 * converts the HTML of a layer to a document and that to HTML again, with the schema of the real
 * extensions but without creating an editor.
 */
import { getSchema } from '@tiptap/core';
import { textRunsOf } from '@velmora/core/media-editor/image-editor/text-runs';
import { textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { documentOf, htmlOfDocument } from './text-document';
import { textExtensions } from './text-extensions';

const schema = getSchema(textExtensions());

const throughEditor = (content: string, layer = {}) =>
  htmlOfDocument(documentOf(textLayer({ content, ...layer }), schema));

test.each([
  [
    '<p style="font-size: 48px; color: #cc0000">春<strong><em>茶</em></strong>  上市</p>',
    '<p style="text-align: left;"><span style="color: #cc0000; font-size: 48px;">春</span>' +
      '<span style="color: #cc0000; font-size: 48px;"><strong><em>茶</em></strong></span>' +
      '<span style="color: #cc0000; font-size: 48px;">  上市</span></p>',
  ],
  ['', '<p></p>'],
])('%s is opened in the text editor with its styles', (content, html) => {
  expect(throughEditor(content)).toBe(html);
});

test('a text keeps its lines and sizes, however often it is opened in the text editor', () => {
  const content =
    '<p>甲<br>乙<br></p><p><br></p><p>丙<br><br></p><p></p><p style="text-align: right">丁\t戊</p>';
  // The first pass may rewrite the HTML, for example to put the layer's size on each piece of
  // text. A second pass must change nothing.
  const once = throughEditor(content, { defaultFontSize: 96, textAlign: 'center' });
  expect(throughEditor(once)).toBe(once);
  const lines = textRunsOf(once).map(({ align, pieces }) =>
    [
      align,
      ...pieces.map((piece) => (typeof piece === 'string' ? '/' : `${piece.text} ${piece.fontSize}`)),
    ].join(' '),
  );
  // The break after 乙 ends its line and disappears, while 丙 keeps both of its breaks, because the
  // second one makes an empty line.
  expect(lines).toEqual(['center 甲 96 / 乙 96', 'center', 'center 丙 96 / /', 'center', 'right 丁 戊 96']);
});
