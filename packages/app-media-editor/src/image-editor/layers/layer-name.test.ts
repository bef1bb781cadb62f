/*
 * Checks that a text layer is named after its first line with words, cut to 60 characters, or 文字
 * if there is none.
 */
import { textLayer } from '@velmora/test-kit/media-editor/image-layers';
import { expect, test } from 'vitest';
import { layerName } from './layer-name';

test.each([
  ['<p><span style="font-size: 40px">桂花</span><strong>烏龍</strong></p><p>十月限定</p>', '桂花烏龍'],
  ['<p></p><p> <br>A &amp; B<br>C</p>', 'A & B'],
  [`<p>${'茶'.repeat(500)}</p>`, '茶'.repeat(60)],
  ['<p><br></p>', '文字'],
])('a text layer is named after its first line: %s', (content, name) => {
  expect(layerName(textLayer({ content }))).toBe(name);
});
