/*
 * Checks that changeMapping carries a position along with its text when an update from the shared
 * body replaces the whole document, with "|" marking the place before and after.
 */
import { getSchema } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { EditorState } from '@tiptap/pm/state';
import { StarterKit } from '@tiptap/starter-kit';
import { ySyncPluginKey } from '@tiptap/y-tiptap';
import { expect, test } from 'vitest';
import { changeMapping } from './change-mapping';

const schema = getSchema([StarterKit]);

/**
 * Creates a body from lines that are separated by "/". A line that begins with ">" is a quote. Also returns the
 * position of "|".
 */
function bodyOf(lines: string): { doc: Node; pos: number } {
  const docOf = (text: string) =>
    schema.node(
      'doc',
      null,
      text.split('/').map((line) => {
        const paragraph = schema.node('paragraph', null, line ? schema.text(line.replace('>', '')) : []);
        return line.startsWith('>') ? schema.node('blockquote', null, paragraph) : paragraph;
      }),
    );
  let pos = -1;
  // The position is read while the marker is still there, since removing it shifts only what
  // follows. In "one/tw|o/three" the second paragraph's text starts at 6, which gives 8.
  docOf(lines).descendants(({ text }, at) => {
    if (text?.includes('|')) pos = at + text.indexOf('|');
  });
  return { doc: docOf(lines.replace('|', '')), pos };
}

test.each([
  ['one/tw|o/three', 'one/XXtw|o/three'],
  ['one/tw|o/three', 'Xone/tw|oX/threeX'],
  ['one/left ri|ght', 'one/left/ ri|ght'],
  ['left/ri|ght', 'leftri|ght'],
  ['top/>le|ft/end', 'top/new/>Xle|ft/end!'],
  ['gone/le|ft/end', 'Xle|ft/end/more/lines'],
  ['aa|b', 'aaa|b'],
])('a position is adjusted to a change in a shared body: %s to %s', (from, to) => {
  const [before, after] = [bodyOf(from), bodyOf(to)];
  const { tr } = EditorState.create({ doc: before.doc });
  // The meta key makes changeMapping compare both bodies. The step's own mapping would push an
  // inner position to the end of the replaced range.
  tr.replaceWith(0, before.doc.content.size, after.doc.content).setMeta(ySyncPluginKey, {});
  expect(changeMapping(tr).map(before.pos)).toBe(after.pos);
  // This holds only if the size differences of all changes add up.
  expect(changeMapping(tr).map(before.doc.content.size)).toBe(after.doc.content.size);
});
