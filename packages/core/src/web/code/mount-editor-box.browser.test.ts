/*
 * Runs editors in a browser page and sends them key presses, mainly to check whose change an undo
 * or redo takes back and what `onChange` is told. The tests create their editors with `build`, on
 * a page that also has a button and two inputs, so that the focus can be moved out of the editors.
 * The stored history and the last used editor are shared by all editors of the page, so the boxes
 * are destroyed after each test, and the history tests get their names from `newBoxName`.
 */
import { EditorView } from '@codemirror/view';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { registerLayer } from '../keyboard/page-keys';
import { newBoxName } from './box-name';
import { type EditorBox, type EditorBoxOptions, mountEditorBox } from './mount-editor-box';
import { undoShortcutOf } from '../keyboard/undo-shortcut';

let page: HTMLElement;
let boxes: EditorBox[] = [];

beforeEach(() => {
  page = document.createElement('div');
  page.innerHTML = '<button>儲存</button><input aria-label="名稱" /><input type="checkbox" />';
  document.body.append(page);
});

afterEach(() => {
  // A box that a test has already destroyed ignores the second call.
  for (const box of boxes) box.destroy();
  boxes = [];
  page.remove();
});

function build(options: Partial<EditorBoxOptions> = {}) {
  const host = document.createElement('div');
  page.append(host);
  const onChange = vi.fn();
  const box = mountEditorBox(host, { value: '', onChange, ...options });
  boxes.push(box);
  const editor = EditorView.findFromDOM(host)!;
  return {
    box,
    editor,
    onChange,
    // Read from the editor's state, so the text can still be compared after the box is destroyed.
    text: () => editor.state.doc.toString(),
    told: () => onChange.mock.calls.map(([text]) => text as string),
    cursor: () => editor.state.selection.main.head,
  };
}

const press = (keys: string) => userEvent.keyboard(keys);
const UNDO = '{Control>}z{/Control}';
const REDO = '{Control>}y{/Control}';

test.each([
  [{ key: 'z', ctrlKey: true }, 'undo'],
  [{ key: 'z', metaKey: true }, 'undo'],
  [{ key: 'Z', ctrlKey: true, shiftKey: true }, 'redo'],
  [{ key: 'Y', ctrlKey: true, shiftKey: true }, 'redo'],
  [{ key: 'z', ctrlKey: true, altKey: true }, null],
  [{ key: 'z' }, null],
  [{ key: 'x', ctrlKey: true }, null],
])('%o means %s', (keys, asked) => {
  const none = { altKey: false, ctrlKey: false, metaKey: false, shiftKey: false };
  expect(undoShortcutOf({ ...none, ...keys })).toBe(asked);
});

test('setting the text does not call `onChange`, and can be undone', async () => {
  const { box, text, told, cursor } = build({ value: '一\r\n二\r三', autofocus: true });
  expect([text(), cursor()]).toEqual(['一\n二\n三', 5]);
  // Equal to the current text once the line breaks are unified, so no step is added that the next
  // undo would take back.
  box.setValue('一\r\n二\r三');
  await press(UNDO);
  expect(text()).toBe('一\n二\n三');

  await press('四');
  box.setValue('從外面來的');
  expect(told()).toEqual(['一\n二\n三四']);
  // Takes back only the text set by the program, which is a step of its own. The undo is reported
  // to `onChange`, although the setting was not.
  await press(UNDO);
  expect(told()).toEqual(['一\n二\n三四', '一\n二\n三四']);
  await press(UNDO);
  expect(text()).toBe('一\n二\n三');
});

test('after a redo, the next letter stands behind what came back', async () => {
  const { editor, text } = build({ value: '單價 舊的 元', autofocus: true });
  editor.dispatch({ selection: { anchor: 3, head: 5 } });
  await press('120');
  // The redo leaves the caret at 6, behind `120`. If the number were selected instead, the `0`
  // would replace it.
  await press(UNDO + REDO + '0');
  expect(text()).toBe('單價 1200 元');
  await press(UNDO + UNDO);
  expect(text()).toBe('單價 舊的 元');
});

test('an editor that replaces another one continues its undo history', async () => {
  const historyName = newBoxName();
  const fixed = build({ historyName, autofocus: true });
  await press('abc');
  fixed.box.destroy();
  const expression = build({ historyName, value: 'abc{{ $json.名稱 }}\r\n', autofocus: true });
  // The carried caret stood at 3, behind `abc`, and the 15 inserted characters move it to 18.
  expect([expression.text(), expression.cursor()]).toEqual(['abc{{ $json.名稱 }}\n', 18]);
  expect(expression.told()).toEqual([]);

  await press(UNDO);
  expect(expression.text()).toBe('abc');
  await press(UNDO);
  expect(expression.text()).toBe('');
  await press(REDO + REDO);
  expect(expression.text()).toBe('abc{{ $json.名稱 }}\n');
  expect(expression.told()).toEqual(['abc', '', 'abc', 'abc{{ $json.名稱 }}\n']);
});

test('only an editor with the same name takes over a history, and one without a name deletes it', async () => {
  const historyName = newBoxName();
  build({ historyName, autofocus: true });
  await press('abc');
  boxes.pop()!.destroy();
  const other = build({ historyName: newBoxName(), value: 'abc', autofocus: true });
  await press(UNDO);
  expect(other.text()).toBe('abc');

  // Only one state is stored at a time, and destroying a box without a name deletes it, so nothing
  // is left for `late`.
  build().box.destroy();
  const late = build({ historyName, value: 'abc', autofocus: true });
  await press(UNDO);
  expect(late.text()).toBe('abc');
});

test('when no editor has the focus, undo and redo apply to the last used one, each exactly once, and not behind a question', async () => {
  const first = build({ autofocus: true });
  await press('甲');
  const second = build({ value: 'x', autofocus: true });
  second.editor.dispatch({ changes: { from: 1, insert: 'y' } });
  second.editor.dispatch({ changes: { from: 0, insert: 'z' } });
  await userEvent.click(page.querySelector('button')!);
  // The text is `zxy` before this, so a key press that was applied twice would leave `x`.
  await press(UNDO);
  expect([first.text(), second.text()]).toEqual(['甲', 'xy']);
  await press(UNDO + REDO);
  expect(second.text()).toBe('xy');

  const closeQuestion = registerLayer(() => page.querySelector('button'));
  await press(UNDO);
  expect(second.text()).toBe('xy');
  closeQuestion();

  // The checkbox counts as a field too, although it has no text to undo.
  for (const field of page.querySelectorAll('input')) {
    field.focus();
    await press(UNDO);
  }
  expect(second.text()).toBe('xy');

  page.querySelector('button')!.focus();
  // This is still the last used editor, but undo does nothing while its state is read-only.
  second.box.setEditable(false);
  await press(UNDO);
  expect(second.text()).toBe('xy');
  second.box.destroy();
  await press(UNDO);
  expect(second.text()).toBe('xy');
});

test('a disabled editor keeps its text, even when the browser tries to cut or undo', async () => {
  const { box, editor, text } = build({ value: '甲', autofocus: true });
  await press('乙');
  box.setEditable(false);
  await press(UNDO);
  getSelection()!.selectAllChildren(editor.contentDOM);
  await press('{Control>}x{/Control}');
  expect(text()).toBe('甲乙');
  // Read-only stops the commands of the user, not a change that the program dispatches.
  box.setValue('丙');
  expect(text()).toBe('丙');
});
