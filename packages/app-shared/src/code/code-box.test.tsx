/*
 * Mounts real editors in a browser and drives them with key presses and clicks, then compares the
 * editor's document with what the surrounding form was told. Most tests go through `open`, which
 * renders a small form with a button on each side of the editor, so that focus has somewhere to go
 * in both directions. The undo test uses a field of its own that replaces its editor halfway, and
 * the dialog tests put the editor in a modal. Keys go to whatever has the focus, so a test focuses
 * an editor before it types.
 */
import { forceParsing } from '@codemirror/language';
import { EditorView } from '@codemirror/view';
import { newBoxName } from '@velmora/core/web/code/box-name';
import { editorFor, selectDroppedOnceDrawn } from '@velmora/core/web/code/editor-drop';
import { FIELD_BOX_EXTENSIONS } from '@velmora/core/web/code/field-box-look';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useEffect, useRef, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CodeBox } from './code-box';
import type { CodeBoxProps } from './code-box-editor';
import { useEditorBox } from './use-editor-box';

/**
 * The keys go to the focused element and not to a given editor. After a step that moves the focus,
 * the next keys land somewhere else.
 */
const press = (keys: string) => userEvent.keyboard(keys);
const UNDO = '{Control>}z{/Control}';

/** A form that keeps the typed text. */
function Form({
  start = '',
  onReport,
  ...box
}: Partial<CodeBoxProps> & { start?: string; onReport?: (text: string) => void }) {
  // `start` counts only on the first render. A later render with another `start` keeps the current
  // text until the reset button is pressed.
  const [value, setValue] = useState(start);
  return (
    <>
      <button onClick={() => setValue(start)}>還原</button>
      <CodeBox
        ariaLabel="程式"
        {...box}
        value={value}
        onChange={(text) => {
          // Only changes that come from the editor pass here. The reset button calls `setValue`
          // directly, so a text set by the form would reach `onReport` only if the editor wrongly
          // echoed it.
          onReport?.(text);
          setValue(text);
        }}
      />
      <button>儲存</button>
    </>
  );
}

/**
 * The editor is loaded on demand, so its view can be looked up only once the textbox exists.
 * `text` is a function because each change gives the view a new state, and a string read here
 * would soon be out of date.
 */
async function open(props: Parameters<typeof Form>[0] = {}) {
  const screen = await render(<Form {...props} />);
  const box = page.getByRole('textbox', { name: '程式' });
  await expect.element(box).toBeInTheDocument();
  const editor = editorFor(screen.container)!;
  return { ...screen, editor, text: () => editor.state.doc.toString() };
}

test('Tab and Shift+Tab leave the editor and change nothing, even inside a snippet', async () => {
  const { editor, text } = await open({ language: 'javascript', start: 'return items;' });
  editor.focus();
  await press('{Tab}');
  await expect.element(page.getByText('儲存')).toHaveFocus();
  // The first Shift+Tab goes from the save button back into the editor, and the second leaves it
  // on the other side.
  await press('{Shift>}{Tab}{/Shift}{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByText('還原')).toHaveFocus();
  expect(text()).toBe('return items;');

  editor.focus();
  // Selecting everything first makes the typed letters replace the old text, so the completion
  // starts in an empty program.
  await press('{Control>}a{/Control}whil');
  const snippet = page.getByRole('option', { name: /while/ });
  await snippet.last().click();
  await expect.poll(text).toContain('while (');
  // The text is read after the snippet was inserted. A snippet normally uses Tab to jump between
  // its fields, but here Tab still has to reach the button.
  const before = text();
  await press('{Tab}');
  await expect.element(page.getByText('儲存')).toHaveFocus();
  expect(text()).toBe(before);
});

test("Escape closes the editor's own popup, then clears the selection, then closes the dialog", async () => {
  const close = vi.fn();
  await render(
    <ModalShell title="程式" onClose={close}>
      <Form start="const a = 1" language="javascript" />
    </ModalShell>,
  );
  await expect.element(page.getByRole('textbox')).toBeInTheDocument();
  const editor = editorFor(document.body)!;
  editor.focus();

  await press('{Control>}f{/Control}');
  const find = page.getByRole('textbox', { name: 'Find' });
  await expect.element(find).toHaveFocus();
  // This Escape belongs to an input method, and only discards the text that is being composed.
  (await find.findElement()).dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', keyCode: 229, bubbles: true }),
  );
  await expect.element(find).toHaveFocus();
  await press('{Escape}');
  await expect.element(page.getByRole('textbox', { name: 'Find' })).not.toBeInTheDocument();
  // Closing the search panel must hand the focus back, or the keys below would not reach the
  // editor.
  expect(editor.hasFocus).toBe(true);

  await press('{Control>}{End}{/Control}{Enter}cons');
  await expect.element(page.getByRole('listbox')).toBeInTheDocument();
  await press('{Escape}');
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();

  await press('{Control>}a{/Control}{Escape}');
  expect(editor.state.selection.main.empty).toBe(true);
  // Four Escapes have been sent so far: one of the input method, and one each for the search
  // panel, the completion list and the selection. None may reach the dialog.
  expect(close).not.toHaveBeenCalled();
  // Right after a letter, the editor still looks for completions, but no list is open.
  await press(';{Escape}');
  expect(close).toHaveBeenCalledOnce();
});

test('the editor indents with tabs, closes brackets, and comments in the syntax of the language', async () => {
  const script = await open({ language: 'javascript', start: 'if (a) {' });
  script.editor.focus();
  // A busy computer parses the code a moment later, and a new line is only indented by its block after that.
  forceParsing(script.editor, 'if (a) {'.length, 10_000);
  // Enter puts "b" one tab deep because the line above opens a block. Ctrl+] then indents both
  // selected lines by one more tab, which gives one tab and two tabs.
  await press('{Control>}{End}{/Control}{Enter}b{Control>}a{/Control}{Control>}]{/Control}');
  expect(script.text()).toBe('\tif (a) {\n\t\tb');
  await press('{Control>}a{/Control}{Delete}f(');
  expect([script.text(), script.editor.state.selection.main.head]).toEqual(['f()', 2]);
  await script.unmount();

  // Only the formula gets comment signs here. For the other two, the key must leave the text as it
  // is.
  for (const [language, commented] of [
    ['formula', '/* 1 */'],
    ['json', '1'],
    ['python', '1'],
  ]) {
    const { editor, text, unmount } = await open({ language, start: '1' });
    editor.focus();
    await press('{Control>}/{/Control}');
    expect(text()).toBe(commented);
    await unmount();
  }
});

test('typed text is reported once; text set by the form does not move the cursor and is not reported', async () => {
  const onReport = vi.fn();
  const { editor, text } = await open({ start: '甲丙', onReport });
  editor.focus();
  await press('{Control>}{Home}{/Control}{ArrowRight}乙');
  expect(text()).toBe('甲乙丙');
  // The form hands the typed text back as `value`. The cursor was at 1, and 2 is right after the
  // new letter, so this round trip has not moved it.
  expect(editor.state.selection.main.head).toBe(2);
  expect(onReport.mock.calls).toEqual([['甲乙丙']]);
  await page.getByText('還原').click();
  await expect.poll(text).toBe('甲丙');
  expect(onReport).toHaveBeenCalledOnce();
});

test('a read-only editor can be selected and searched but not changed; a disabled one takes no focus', async () => {
  const onReport = vi.fn();
  const { editor, text, rerender } = await open({ start: 'abc\ndef', readOnly: true, onReport });
  editor.focus();
  // The keys try a letter, an indent and a deletion, each of which would change an editable text,
  // before they open the search.
  await press('x{Control>}a{/Control}{Control>}]{/Control}{Delete}{Control>}f{/Control}');
  await expect.element(page.getByRole('textbox', { name: 'Find' })).toHaveFocus();
  expect(page.getByRole('textbox', { name: 'Replace' }).query()).toBeNull();
  expect(text()).toBe('abc\ndef');
  expect(editor.dom.querySelector('.cm-activeLine')).toBeNull();

  await rerender(<Form start="abc" disabled />);
  // Closes the search panel. The editor lies between the two buttons, so one Tab from the first to
  // the second shows that it was skipped.
  await press('{Escape}');
  (await page.getByText('還原').findElement()).focus();
  await press('{Tab}');
  await expect.element(page.getByText('儲存')).toHaveFocus();
  expect(onReport).not.toHaveBeenCalled();
});

const topsOf = (elements: Iterable<Element>) =>
  [...elements].map((element) => element.getBoundingClientRect().top);

/**
 * The lines are measured once, at the call, and the numbers again and again until they agree. A
 * missing or extra number fails too, because the whole lists are compared.
 */
async function expectNumbersBesideLines(editor: EditorView) {
  // The first element is not a number. It keeps the column's width.
  const numbers = () => topsOf(editor.dom.querySelectorAll('.cm-lineNumbers .cm-gutterElement')).slice(1);
  await expect.poll(numbers).toEqual(topsOf(editor.dom.querySelectorAll('.cm-line')));
}

test('an editor has at least the height of its rows, and every number is beside its line', async () => {
  // Every second line has Chinese characters, which may come from another font than the Latin
  // ones. Such lines must not become taller.
  const start = Array.from({ length: 30 }, (_, at) => (at % 2 ? 'const 合計 = 金額' : `log(${at})`)).join(
    '\n',
  );
  for (const [size, row] of [
    ['sm', 20],
    ['xs', 16],
  ] as const) {
    const { editor, unmount } = await open({ size, rows: 5 });
    // With five rows, this is 5 × 20 + 12 = 112 pixels for "sm" and 5 × 16 + 12 = 92 for "xs",
    // although the editor is still empty.
    expect(editor.dom.getBoundingClientRect().height).toBe(5 * row + 12);
    editor.dispatch({ changes: { from: 0, insert: start } });
    // CodeMirror draws only the lines near the visible part, so all 30 have to be there before the
    // first and the last are measured.
    await expect.poll(() => editor.dom.querySelectorAll('.cm-line').length).toBe(30);
    const lines = topsOf(editor.dom.querySelectorAll('.cm-line'));
    expect(lines[29]! - lines[0]!).toBe(29 * row);
    await expectNumbersBesideLines(editor);
    await unmount();
  }
});

test('Page Up and Page Down move by the height of the editor, not of the window', async () => {
  const { editor } = await open({ start: '\n'.repeat(200) });
  editor.focus();
  await press('{Control>}{Home}{/Control}{PageDown}');
  const line = editor.state.doc.lineAt(editor.state.selection.main.head).number;
  expect(line).toBeGreaterThan(10);
  expect(line).toBeLessThan(21);
});

test('a fold button folds and unfolds its block, and its tooltip says which of the two it does', async () => {
  const start = '{\n\t"a": 1\n}';
  const { editor, container } = await open({ language: 'json', start });
  // What can be folded follows from the parsed code, so the text is parsed to its end before a
  // button is looked for.
  forceParsing(editor, start.length, 10_000);
  // The gutter can also hold an invisible mark that only reserves width. The last part of the
  // selector leaves out marks inside a hidden element.
  const mark = (title: string) =>
    container.querySelector<HTMLElement>(`.cm-foldMark[title=${title}]:not([style*=hidden] *)`);
  await expect.poll(() => mark('摺疊')).not.toBeNull();
  await userEvent.click(mark('摺疊')!);
  await expect.poll(() => container.querySelectorAll('.cm-line').length).toBe(1);
  await userEvent.click(mark('展開')!);
  await expect.poll(() => container.querySelectorAll('.cm-line').length).toBe(3);
});

/** A field as in the workflow's forms: dropping a value on it turns a fixed value into an expression. */
function Field() {
  const [value, setValue] = useState('');
  // The name is created once and outlives the editor. Both editors of this field get it, so the
  // second can find the undo history of the first.
  const [name] = useState(newBoxName);
  const drop = useRef<HTMLDivElement>(null);
  const isExpression = value.startsWith('=');
  const piece = '{{ $json.名稱 }}';
  // Runs only when the kind of value changes, and not on each typed letter. What the call returns
  // becomes the effect's cleanup.
  useEffect(() => {
    if (isExpression) return selectDroppedOnceDrawn(drop.current, 3, piece, () => {});
  }, [isExpression]);
  return (
    <>
      <div ref={drop}>
        <FieldBox
          key={String(isExpression)}
          name={name}
          value={isExpression ? value.slice(1) : value}
          onChange={(text) => setValue(isExpression ? `=${text}` : text)}
        />
      </div>
      <button onClick={() => setValue(`=${value}${piece}`)}>放開</button>
      <output>{value}</output>
    </>
  );
}

function FieldBox({
  name,
  value,
  onChange,
}: {
  name: string;
  value: string;
  onChange: (text: string) => void;
}) {
  // State and not a ref, because the hook has to run again once the element exists.
  const [host, setHost] = useState<HTMLElement | null>(null);
  useEditorBox(host, { value, onChange, extensions: FIELD_BOX_EXTENSIONS, carryHistoryAs: name });
  return <div ref={setHost} />;
}

test('undo first removes a value that was dropped on typed text, then the typed text', async () => {
  const { container } = await render(<Field />);
  editorFor(container)!.focus();
  await press('abc');
  await page.getByText('放開').click();
  // The drop has changed the `key` of the box, so the editor from before is gone and has to be
  // looked up again.
  const editor = editorFor(container)!;
  await expect.poll(() => editor.hasFocus).toBe(true);
  const { from, to } = editor.state.selection.main;
  expect(editor.state.sliceDoc(from, to)).toBe('{{ $json.名稱 }}');

  // The first undo takes the piece from the end and leaves "=abc". The sign is added by the field
  // and is not in the editor, so the value remains an expression and the editor is not replaced
  // again.
  await press(UNDO);
  await expect.element(page.getByRole('status')).toHaveTextContent(/^=abc$/);
  await press(UNDO);
  await expect.element(page.getByRole('status')).toHaveTextContent(/^=$/);
  expect(EditorView.findFromDOM(container)!.state.doc.length).toBe(0);
});

test('Tab reaches an editor that is the last control of a dialog, and then the first control again', async () => {
  await render(
    <ModalShell title="腳本" onClose={() => {}}>
      <input autoFocus />
      <CodeBox ariaLabel="程式" value="" onChange={() => {}} />
    </ModalShell>,
  );
  const box = page.getByRole('textbox', { name: '程式' });
  await expect.element(box).toBeInTheDocument();
  // The dialog starts with the focus in the input, so one Tab reaches the editor. The next one
  // wraps around to the close button.
  await press('{Tab}');
  await expect.element(box).toHaveFocus();
  await press('{Tab}');
  await expect.element(page.getByRole('button', { name: '關閉' })).toHaveFocus();
  await press('{Shift>}{Tab}{/Shift}');
  await expect.element(box).toHaveFocus();
});
