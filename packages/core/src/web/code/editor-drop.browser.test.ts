/*
 * Checks the helpers for dropping a piece of text into a code editor: choosing the editor,
 * converting a point to a text position, selecting the inserted piece and drawing the drop line.
 * The checks compare pixel positions, so they need real layout. Each test builds its editors in a
 * fresh root element and waits for drawing before it measures.
 */
import { EditorView } from '@codemirror/view';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { caretAt, editorFor, mappingDropCursor, selectDroppedOnceDrawn } from './editor-drop';

let root: HTMLElement;
const editors: EditorView[] = [];

beforeEach(() => {
  root = document.createElement('div');
  root.style.cssText = 'width: 400px; padding: 20px';
  document.body.append(root);
});

afterEach(() => {
  // `splice(0)` also empties the shared list, so the next test does not destroy these editors
  // again.
  for (const editor of editors.splice(0)) editor.destroy();
  root.remove();
});

function build(doc: string, extensions: ConstructorParameters<typeof EditorView>[0] = {}): EditorView {
  const editor = new EditorView({ doc, parent: root, ...extensions });
  editors.push(editor);
  return editor;
}

/**
 * The editor measures in an animation frame. Waiting for a second frame lets a measurement
 * requested before this call finish first.
 */
const drawn = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

test('a drop goes to the editor under the pointer, or beside the text to the only editor there', () => {
  expect([editorFor(root), editorFor(null), editorFor(null, root)]).toEqual([null, null, null]);
  const first = build('甲');
  expect(editorFor(root, root)).toBe(first);
  const second = build('乙');
  // With two editors in the area the choice is ambiguous, so the result is null unless the element
  // under the pointer belongs to one of them.
  expect(editorFor(root, root)).toBeNull();
  expect(editorFor(null, second.contentDOM.querySelector('.cm-line'))).toBe(second);
});

test('a point is converted to the position of the character there, or beside a line to its end, and to null without a layout', async () => {
  const editor = build('一行字\n第二行');
  await drawn();
  const place = editor.coordsAtPos(5)!;
  expect(caretAt(editor, { x: place.left + 1, y: place.top + 5 })).toBe(5);
  const first = editor.coordsAtPos(1)!;
  // The first line has three characters, so a point far to its right gives 3, the position before
  // the line break.
  expect(caretAt(editor, { x: first.left + 300, y: first.top + 5 })).toBe(3);
  root.style.display = 'none';
  expect(caretAt(editor, { x: first.left, y: first.top })).toBeNull();
  expect(caretAt(null, { x: 0, y: 0 })).toBeNull();
});

test('an inserted piece is selected once, even if another editor has replaced the old one', async () => {
  const old = build('abc');
  const selected = vi.fn();
  const stop = selectDroppedOnceDrawn(root, 1, '{{ x }}', selected);
  const stopped = vi.fn();
  // Cancelled at once, so this callback must stay silent even when the piece appears later.
  selectDroppedOnceDrawn(root, 1, '{{ x }}', stopped)();
  await drawn();
  expect(selected).not.toHaveBeenCalled();

  old.destroy();
  const fresh = build('a{{ x }}bc');
  await expect.poll(() => selected.mock.calls.length).toBe(1);
  // The piece is seven characters long and begins at 1, so the selection ends at 8.
  expect(fresh.state.selection.main).toMatchObject({ anchor: 1, head: 8 });
  expect(fresh.hasFocus).toBe(true);

  // The piece is still at position 1 after this change, so a watcher that had not finished would
  // select it a second time.
  fresh.dispatch({ selection: { anchor: 0 }, changes: { from: 10, insert: '\n\n' } });
  await drawn();
  stop();
  expect(selected).toHaveBeenCalledOnce();
  expect(stopped).not.toHaveBeenCalled();
});

test('during a drag, a line shows where the text would be inserted, and stays with its character', async () => {
  let isCarrying = false;
  const editor = build('一二三四', { extensions: mappingDropCursor(() => isCarrying) });
  await drawn();
  const line = () => editor.dom.querySelector('.cm-dropCursor')?.getBoundingClientRect();
  const offFrom = (at: number) => Math.abs(line()!.left - editor.coordsAtPos(at)!.left);
  const point = (type: string, at: number) => {
    const { left, top } = editor.coordsAtPos(at)!;
    editor.contentDOM.dispatchEvent(
      new PointerEvent(type, { bubbles: true, clientX: left + 1, clientY: top + 5 }),
    );
  };

  point('pointermove', 2);
  await drawn();
  expect(line()).toBeUndefined();

  isCarrying = true;
  point('pointermove', 2);
  await drawn();
  expect(offFrom(2)).toBeLessThan(2);
  expect(line()!.height).toBeGreaterThan(10);

  // Two characters inserted at the start move the line from position 2 to 4 without a new pointer
  // event.
  editor.dispatch({ changes: { from: 0, insert: '前面' } });
  await drawn();
  expect(offFrom(4)).toBeLessThan(2);

  point('pointerleave', 4);
  // No wait is needed here: the line is added and removed during the editor's update, and only its
  // position waits for a measurement.
  expect(line()).toBeUndefined();
  point('pointermove', 4);
  expect(line()).toBeDefined();
  point('pointerup', 4);
  expect(line()).toBeUndefined();
});
