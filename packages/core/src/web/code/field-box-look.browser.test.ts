/*
 * Mounts an editor with the field look and reads which pieces carry the `cm-expression` mark,
 * before and after an edit.
 */
import { EditorView } from '@codemirror/view';
import { expect, test } from 'vitest';
import { FIELD_BOX_EXTENSIONS } from './field-box-look';

test('each {{ }} of an Expression is coloured with its braces, unless it spans several lines', () => {
  const editor = new EditorView({
    doc: 'Hi {{ $json.name }}, {{a}}{{b}} \\{{ c }} }} {{ d\ne }} {{ f }}',
    extensions: FIELD_BOX_EXTENSIONS,
    parent: document.body,
  });
  const painted = () => [...editor.dom.querySelectorAll('.cm-expression')].map((mark) => mark.textContent);
  expect(painted()).toEqual(['{{ $json.name }}', '{{a}}', '{{b}}', '{{ f }}']);
  // Deletes `Hi {`, which leaves a single brace before `$json.name`, so that mark must go.
  editor.dispatch({ changes: { from: 0, to: 4, insert: '' } });
  expect(painted()).toEqual(['{{a}}', '{{b}}', '{{ f }}']);
  editor.destroy();
});
