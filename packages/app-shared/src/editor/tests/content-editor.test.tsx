/*
 * Mounts the content editor in a real browser and checks what its user sees while it loads, while
 * props change, and while keys move between a page title and its body. Tests of the editor alone
 * go through the test kit's drawEditor, while those of the title go through drawPage, which
 * connects an input and a body with useTitleEditorKeys. Keys go to whatever element has focus, so
 * the order of clicks, caret placement and key presses matters. Results are compared as outlines
 * or titles in which a bar marks the caret.
 */
import { Extension, Node, type Editor } from '@tiptap/core';
import { createKeptLoad } from '@velmora/editor/content-editor/build/kept-load';
import { caretAfter, caretBefore, outlineOf } from '@velmora/test-kit/editor/body-outline';
import { createEditorSetting, createHandAdapter, drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { createRef, Profiler, useRef, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { ContentEditor } from '../content-editor';
import { editorLoader, EditorLoaderContext, type EditorParts } from '../editor-loader';
import { useScrollLock } from '../use-scroll-lock';
import { useTitleEditorKeys } from '../use-title-editor-keys';

const press = userEvent.keyboard;

test('a failed load is reported, an editor that was closed while loading is not created, and after the first load editors are shown at once', async () => {
  const { wrapper, expectError } = createEditorSetting();
  const loads = handCalls<[], EditorParts>();
  const loader = createKeptLoad(loads);
  const onBeforeCreate = vi.fn();
  // Each draw gets a new adapter and extension but shares the loader and the onBeforeCreate spy.
  // What one draw leaves in the loader therefore reaches the next, and the spy counts editors over
  // the whole test.
  const draw = () =>
    render(
      <EditorLoaderContext value={loader}>
        <ContentEditor
          editable
          adapter={createHandAdapter()}
          extraExtensions={[Extension.create({ onBeforeCreate })]}
        />
      </EditorLoaderContext>,
      { wrapper },
    );

  const failed = await draw();
  await loads.at(-1).fail();
  await expect.element(page.getByText('編輯器載入失敗，請重新整理再試一次。')).toBeVisible();
  await expectError('[editor] could not load the editor libraries');
  await failed.unmount();

  // The component is gone before its load is answered, so the real editor parts arrive with nobody
  // waiting for them.
  await (await draw()).unmount();
  await loads.at(-1).answer(await editorLoader.load());
  expect(onBeforeCreate).not.toHaveBeenCalled();

  // Nothing is polled here: the placeholder is read as soon as render resolves, so the kept parts
  // must be used without another wait.
  const { container } = await draw();
  expect(container.querySelector('[data-placeholder]')).toHaveAttribute(
    'data-placeholder',
    "輸入 Markdown 語法或 '/' 選擇區塊",
  );
  expect(onBeforeCreate).toHaveBeenCalledOnce();
});

test('the editor is created once, follows its newest props, and is not rendered by typing', async () => {
  const rootRef = createRef<HTMLElement>();
  const [onUpdate, onDocChanged, onRender, atReady] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const { editor, built, redraw, screen } = await drawEditor(
    {
      content: '<p>a</p>',
      rootRef,
      // Both values are read inside the callback, because a check made later could not tell
      // whether the editor was already editable and attached when onReady ran.
      onReady: (ready) => atReady(ready.isEditable, rootRef.current?.contains(ready.view.dom)),
    },
    (body) => (
      <Profiler id="editor" onRender={onRender}>
        {body}
      </Profiler>
    ),
  );
  expect(atReady.mock.calls).toEqual([[true, true]]);

  // The new content must not replace the body, since the outline below still starts with a. The
  // new hook claims x, so pressing x and b gives ab and a single document change.
  await redraw({ content: '<p>other</p>', onUpdate, onDocChanged, keydownHook: ({ key }) => key === 'x' });
  // The redraw itself rendered the tree, so the count is cleared to leave just the renders caused
  // by typing.
  onRender.mockClear();
  caretAfter(editor, 'a');
  await press('xb');
  expect([outlineOf(editor), onDocChanged.mock.calls.length, onRender.mock.calls.length]).toEqual([
    ['ab'],
    1,
    0,
  ]);
  expect(onUpdate.mock.calls).toEqual([[editor.getJSON()]]);

  await redraw({ editable: false });
  await press('c');
  expect([outlineOf(editor), screen.container.querySelector('input'), built.length]).toEqual([
    ['ab'],
    null,
    1,
  ]);
  expect(editor.view.dom).toHaveAttribute('aria-readonly', 'true');

  await screen.unmount();
  expect([editor.isDestroyed, rootRef.current]).toEqual([true, null]);
});

test('a body that was read-only for a moment, in the middle of a word, still accepts keys at its caret', async () => {
  const { editor, redraw } = await drawEditor({ content: '<p>ac</p>' });
  caretAfter(editor, 'a');
  // The composition is left open on purpose, so the switch to read-only happens in the middle of
  // it.
  await compose('新');
  await redraw({ editable: false });
  // The blur may come after the redraw has resolved, so the test waits until focus is back on the
  // page body before it goes on.
  await expect.poll(() => document.activeElement).toBe(document.body);
  expect(editor.view.composing).toBe(false);
  await redraw({ editable: true });
  // Nothing places the caret again after the redraw. The key lands between 新 and c only if both
  // focus and the old caret position came back.
  await press('b');
  expect(outlineOf(editor)).toEqual(['a新bc']);
});

test('in collab mode there is no initial body, no undo history and no update of the whole body', async () => {
  const [onUpdate, onDocChanged] = [vi.fn(), vi.fn()];
  const { editor } = await drawEditor({ docMode: 'collab', content: '<p>a</p>', onUpdate, onDocChanged });
  await press('b');
  // The body holds just the typed b, so the content prop was ignored. The change is reported
  // through onDocChanged, while onUpdate stays silent.
  expect([outlineOf(editor), onUpdate.mock.calls.length, onDocChanged.mock.calls.length]).toEqual([
    ['b'],
    0,
    1,
  ]);
  expect(editor.commands).not.toHaveProperty('undo');
});

test('the scroll lock keeps the position of the text, and is removed completely', async () => {
  function Pane({ isLocked }: { isLocked: boolean }) {
    // State rather than a ref holds the element, so the pane renders again once it exists and the
    // hook receives it.
    const [root, setRoot] = useState<HTMLElement | null>(null);
    useScrollLock(isLocked, root);
    return (
      <div
        data-test="pane"
        style={{ height: 50, overflowY: 'scroll', paddingRight: 8, borderRight: '2px solid' }}
      >
        <div ref={setRoot} className="h-40" />
      </div>
    );
  }
  const screen = await render(<Pane isLocked={false} />, createEditorSetting());
  const pane = (await page.getByTestId('pane').findElement()) as HTMLElement;
  const [style, width] = [pane.style.cssText, pane.firstElementChild!.clientWidth];
  await screen.rerender(<Pane isLocked />);
  // Hiding the overflow can remove a scrollbar and widen the text. The child must keep its width
  // despite the padding and border that the pane already has.
  expect([pane.style.overflowY, pane.firstElementChild!.clientWidth]).toEqual(['hidden', width]);
  await screen.rerender(<Pane isLocked={false} />);
  // Setting and removing properties can change their order in cssText, so the declarations are
  // sorted before they are compared.
  expect(pane.style.cssText.split(/; ?/).sort()).toEqual(style.split(/; ?/).sort());
});

/**
 * A minimal inline atom read from a cite element. Its label exists just in the rendered HTML, so a
 * line that holds it has no text in the document for it.
 */
const PageLink = Node.create({
  name: 'pageLink',
  group: 'inline',
  inline: true,
  atom: true,
  parseHTML: () => [{ tag: 'cite' }],
  renderHTML: () => ['cite', '子頁面'],
});

/**
 * Draws a title input above a body and returns once the editor is ready and the title has been
 * clicked. That click leaves the caret behind the last character, which the input method test
 * depends on.
 */
async function drawPage(content: string, editable = true) {
  const saved: string[] = [];
  const ready = Promise.withResolvers<Editor>();
  function Page() {
    const [title, setTitle] = useState('春茶計畫');
    // Stays null until onReady, so the keys hook first runs without an editor.
    const [editor, setEditor] = useState<Editor | null>(null);
    const titleInput = useRef<HTMLInputElement>(null);
    const keys = useTitleEditorKeys({
      titleInput,
      editor,
      hasBody: true,
      draft: () => title,
      setDraft: setTitle,
      // Typing goes through onChange and adds nothing here, so the length of saved counts the
      // title changes that the hook reports.
      onTitleChanged: () => saved.push('saved'),
    });
    return (
      <div className="w-40">
        <input
          ref={titleInput}
          aria-label="標題"
          value={title}
          onChange={(event) => setTitle(event.target.value)}
          onKeyDown={(event) => {
            if (event.key === 'Enter') keys.onTitleEnter(event);
            if (event.key === 'ArrowDown') keys.onTitleArrowDown(event);
          }}
        />
        <ContentEditor
          editable={editable}
          content={content}
          adapter={createHandAdapter()}
          extraExtensions={[PageLink]}
          keydownHook={keys.onHostKeydown}
          onReady={(built) => {
            setEditor(built);
            ready.resolve(built);
          }}
        />
      </div>
    );
  }
  await render(<Page />, createEditorSetting());
  const editor = await ready.promise;
  const input = (await page.getByLabelText('標題').findElement()) as HTMLInputElement;
  await userEvent.click(input);
  // The bar appears only while the input has focus, so a title without one means that the caret is
  // elsewhere. selectionStart counts UTF-16 units but the spread splits by code points, so test
  // titles need characters of one unit each.
  const title = () =>
    document.activeElement === input
      ? [...input.value].toSpliced(input.selectionStart!, 0, '|').join('')
      : input.value;
  return { editor, input, title, saved };
}

test('Enter moves the end of the title to a new first line, and Backspace joins them again', async () => {
  const { editor, input, title, saved } = await drawPage('<p>a</p>');
  // Selects 茶, which Enter replaces: 春 stays in the title, 計畫 moves to the new line, and x is
  // typed before it.
  input.setSelectionRange(1, 2);
  await press('{Enter}x');
  expect([title(), outlineOf(editor, true), saved.length]).toEqual(['春', ['x|計畫', 'a'], 1]);
  // The first Backspace removes x; the second, now at the start of the line, brings 計畫 back and
  // puts the caret at the seam.
  await press('{Backspace}{Backspace}');
  expect([title(), outlineOf(editor), saved.length]).toEqual(['春|計畫', ['a'], 2]);
  await press('{ArrowDown}{Backspace}');
  expect([title(), outlineOf(editor)]).toEqual(['春計畫|a', ['']]);
  // A title has one line, so the hard break between b and c must become a space when the line is
  // joined.
  editor.commands.setContent('<p>b<br>c</p>');
  await press('{ArrowDown}{Backspace}');
  expect(title()).toBe('春計畫a|b c');
});

test('Enter at the start of the title keeps it, and adds a line under it', async () => {
  const { editor, input, title, saved } = await drawPage('<p>a</p>');
  input.setSelectionRange(0, 0);
  await press('{Enter}x');
  expect([title(), outlineOf(editor, true), saved.length]).toEqual(['春茶計畫', ['x|', 'a'], 0]);
});

test('the Enter of an input method, and any key above a read-only body, changes nothing', async () => {
  const { editor, title } = await drawPage('<p>a</p>');
  await compose('ㄅ');
  // During composition this Enter belongs to the input method, so it must not split the title.
  await press('{Enter}');
  await endComposing('表');
  expect([title(), outlineOf(editor)]).toEqual(['春茶計畫表|', ['a']]);

  editor.setEditable(false);
  await press('{Enter}{ArrowDown}');
  expect([title(), outlineOf(editor)]).toEqual(['春茶計畫表|', ['a']]);
});

test.each(['<h1>a</h1>', '<ul><li>a</li></ul>', '<p><cite></cite></p>', '<p>a<cite></cite></p>'])(
  'Backspace at the start of %s does not join it to the title',
  async (content) => {
    const { editor, title } = await drawPage(`${content}<p>b</p>`);
    await press('{ArrowDown}{Backspace}');
    // The missing bar shows that the caret stayed in the body. Only the number of top-level blocks
    // is compared, so a heading or list may still change its type.
    expect([title(), editor.state.doc.childCount]).toEqual(['春茶計畫', 2]);
  },
);

test('ArrowDown puts the caret in the first line of a body that starts with a divider', async () => {
  const { editor } = await drawPage('<hr><p>b</p>');
  await press('{ArrowDown}a');
  expect(outlineOf(editor, true)).toEqual(['horizontalRule', 'a|b']);
});

test('ArrowUp leaves the body only from its first visible line', async () => {
  // The narrow page wraps the eight characters, so the first list item covers more than one
  // visible line.
  const { editor, title } = await drawPage('<ul><li>一二三四五六七八</li><li>九</li></ul>');
  await press('{ArrowDown}');
  caretBefore(editor, '九');
  await press('{ArrowUp}');
  // Index 1 is the depth of the list, so this reads which item holds the caret. It is polled
  // because the browser may report its own caret movement late.
  await expect.poll(() => editor.state.selection.$from.index(1)).toBe(0);
  caretBefore(editor, '八');
  await press('{ArrowUp}');
  // 八 sits at offset 7. An offset below 5 means the caret went up one visible line inside the same
  // item instead of jumping to the title.
  await expect.poll(() => editor.state.selection.$from.parentOffset).toBeLessThan(5);
  expect(title()).toBe('春茶計畫');
  await press('{ArrowUp}');
  expect(title()).toBe('春茶計畫|');
});
