/*
 * Runs the whole form in a browser and checks which values it saves. `openForm` draws a
 * `FieldList` from declared fields inside a dialog, with a small store in place of the graph: an
 * edit goes through `onChange` into the store, which draws the form again. The tests type, click
 * and drag, then compare `held()` with the expected parameters, where a leading "=" marks an
 * Expression. `put` changes values from outside, and `redraw` changes the other props.
 */
import { loadedRead } from '@velmora/core/async/read';
import { endComposing, compose } from '@velmora/test-kit/input-method';
import { pickUp } from '@velmora/test-kit/mouse';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { commands, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { DragPill } from '../drag-pill';
import { createFieldDrag } from '../field-drag';
import { FieldDragContext, useFieldDrag } from '../field-drag-context';
import { HalfTypedBoxesContext } from './box/half-typed';
import { FieldList, type FieldListProps } from './field-list';

beforeEach(watchConsoleErrors);
// The mouse may still be where the last test left it.
beforeEach(() => commands.moveMouse(0, 0, 1));

type Declared = Parameters<typeof nodeTypeWith>[0];
type Values = Record<string, unknown>;

/**
 * In these strings, `{{` types a single brace, so `{{{{` types the two that open an Expression.
 * Closing braces are typed as they stand.
 */
const press = (keys: string) => userEvent.keyboard(keys);
/**
 * The match is exact because some labels contain others: "值" is also a part of "比較的值".
 */
const box = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * Returns the button that switches a field to an Expression. It is not found by its role, because an open list hides
 * the rest of the page from the accessibility tree.
 */
const toExpression = (name: string) =>
  [...document.querySelectorAll('label')]
    .find(({ textContent }) => textContent === name)!
    .parentElement!.querySelector<HTMLElement>('[aria-label=改用運算式]');
/**
 * Takes the first button of the pair, which is the one for the fixed value. The pair must be
 * visible, otherwise there is no button to start from.
 */
const toFixed = (name: string) => toExpression(name)!.parentElement!.querySelector('button');
const UNDO = '{Control>}z{/Control}';

/**
 * Stands for a piece of input data that can be dragged into a field.
 */
function Piece({ text }: { text: string }) {
  const drag = useFieldDrag();
  return (
    <span onPointerDown={({ nativeEvent }) => drag.getState().start(nativeEvent, { text, label: text })}>
      拖我
    </span>
  );
}

/** Shows the form of one node in a dialog, as in its window. */
async function openForm(declared: Declared, start: Values = {}, options: Partial<FieldListProps> = {}) {
  const { fields } = nodeTypeWith(declared);
  const close = vi.fn();
  const halfTyped = vi.fn();
  // Holds the parameters like the graph does. `setState` merges, so an edit or a `put` of one key
  // leaves the others alone.
  const store = createStore(() => start);
  // Defined once per form, not per draw. A new component type on a redraw would mount the form
  // again and lose the text that exists only in its inputs.
  function Window(rest: Partial<FieldListProps>) {
    const values = useStore(store);
    // One drag store per window, shared by the dragged piece, the fields and the pill through the
    // context.
    const [drag] = useState(createFieldDrag);
    return (
      <ModalShell title="節點" onClose={close}>
        <FieldDragContext value={drag}>
          <HalfTypedBoxesContext value={halfTyped}>
            <Piece text="{{ $json.name }}" />
            <FieldList
              {...rest}
              fields={fields}
              values={values}
              nodeType="test"
              onChange={(key, value) => store.setState({ [key]: value })}
            />
            <DragPill />
          </HalfTypedBoxesContext>
        </FieldDragContext>
      </ModalShell>
    );
  }
  const screen = await render(<Window {...options} />);
  // Text that is typed before the editor has loaded is not part of its history, and the editor only replaces an input
  // that nobody is in. The window puts the focus into the first one.
  const plainInput = () => screen.baseElement.querySelector<HTMLElement>('textarea[rows="1"]');
  if (plainInput()) (document.activeElement as HTMLElement).blur();
  await expect.poll(plainInput).toBeNull();
  return {
    ...screen,
    close,
    halfTyped,
    held: store.getState,
    put: store.setState,
    // Starts from the first options each time, so props of an earlier `redraw` do not carry over.
    // After `{ disabled: true }`, a redraw without it enables the form again.
    redraw: (next: Partial<FieldListProps>) => screen.rerender(<Window {...options} {...next} />),
  };
}

test('typed text and its undo history are kept when a field is switched to an Expression and back', async () => {
  const { held } = await openForm([{ key: 'url', label: '網址', allowsExpression: true }]);
  await box('網址').click();
  await press('a/{{{{ $json.id }}');
  await page.getByRole('button', { name: '這個值含有' }).click();
  // The switch only puts "=" in front of the text, and the switch back only takes it away.
  expect(held().url).toBe('=a/{{ $json.id }}');
  // The new input has the focus.
  await press('/b');
  expect(held().url).toBe('=a/{{ $json.id }}/b');
  await page.getByRole('button', { name: '改用固定值' }).click();
  expect(held().url).toBe('a/{{ $json.id }}/b');
  await box('網址').click();
  // Slow typing creates more undo steps.
  const steps: unknown[] = [];
  // The limit ends the loop if undo stops working, so that the test fails instead of running
  // forever.
  for (let at = 0; at < 40 && held().url !== ''; at += 1) {
    await press(UNDO);
    steps.push(held().url);
  }
  // This is the text from before `/b` was typed in the Expression. Finding it without the "="
  // shows that undo reaches back over the switch but does not bring the old mode back.
  expect(steps).toContain('a/{{ $json.id }}');
  expect(held().url).toBe('');
});

test('an incomplete value is not saved, and is kept when the field is switched to an Expression', async () => {
  const { held, put } = await openForm(
    [
      { key: 'wait', label: '逾時', kind: 'number', allowsExpression: true },
      { key: 'body', label: '內容', kind: 'json', allowsExpression: true },
    ],
    { wait: 5, body: { a: 1 } },
  );
  await box('逾時').click();
  await press('.50');
  // The input now holds "5.50" and the saved number is 5.5. The text must not be rewritten from
  // the number, or the typed zero would vanish.
  expect(held().wait).toBe(5.5);
  await expect.element(box('逾時')).toHaveTextContent('5.50');
  await press(' {{{{ $json.s }}');
  await expect.element(page.getByText('請輸入數字')).toBeVisible();
  expect(held().wait).toBe(5.5);
  await userEvent.click(toExpression('逾時')!);
  // The result has "5.50", not "5.5", so it was made from the typed text and not from the last
  // saved number.
  expect(held().wait).toBe('=5.50 {{ $json.s }}');

  await expect.element(box('內容')).toHaveTextContent('{ "a": 1}');
  await box('內容').click();
  // Removes the closing brace, so that the text is no longer valid JSON.
  await press('{Control>}{End}{/Control}{Backspace}');
  await expect.element(page.getByText('內容不是合法的 JSON。')).toBeVisible();
  // A value from elsewhere arrives while the text is invalid. The Expression below still contains
  // `"a": 1`, so the new value did not overwrite the typing.
  put({ ...held(), body: { a: 2 } });
  await press(', "b": {{{{ $json.b }}}');
  await page.getByRole('button', { name: '這個值含有' }).click();
  expect(held().body).toBe('={\n  "a": 1\n, "b": {{ $json.b }}}');
});

test('typing "=" switches to an Expression and keeps the caret; if none is allowed, it is a normal character', async () => {
  const { held } = await openForm([
    { key: 'url', label: '網址', allowsExpression: true },
    { key: 'name', label: '名稱' },
    { key: 'secret', label: '密碼', kind: 'password' },
  ]);
  await box('網址').click();
  // The first "=" switches the field and becomes its mark. The rest must land in the input that
  // replaces the old one, so no key may be lost during the change.
  await press('=1+1');
  expect(held().url).toBe('=1+1');
  await expect.element(box('網址')).toHaveTextContent('1+1');
  // The field already is an Expression, so the "=" is dropped and only the 2 is inserted at the
  // start: `1+1` becomes `21+1`.
  await press('{Home}=2');
  expect(held().url).toBe('=21+1');
  await userEvent.click(toFixed('網址')!);
  await box('網址').click();
  // The fixed text is now `21+1`. The "=" turns it into an Expression, and the 3 lands before the
  // 2 only if the caret stayed at the start.
  await press('{Home}=3');
  expect(held().url).toBe('=321+1');

  // Neither the name nor the password allows an Expression, so the sign is saved as a part of the
  // text.
  await press('{Tab}=auth');
  await page.getByLabelText('密碼').click();
  await press('=geheim');
  expect(held()).toMatchObject({ name: '=auth', secret: '=geheim' });
  await expect.element(box('名稱')).toHaveValue('=auth');
});

test('an "=" that belongs to the text of an Expression is kept, and another one that is typed before it is removed', async () => {
  // The first "=" marks the Expression and the second belongs to its text, so the input shows
  // `=SUM(…)`.
  const { held } = await openForm([{ key: 'sum', label: '公式', allowsExpression: true }], {
    sum: '==SUM(A1:A{{ $json.n }})',
  });
  await expect.element(box('公式')).toHaveTextContent('=SUM(A1:A{{ $json.n }})');
  await box('公式').click();
  await press('{End}*2');
  expect(held().sum).toBe('==SUM(A1:A{{ $json.n }})*2');
  // The typed sign is taken out again, so the saved value does not change.
  await press('{Home}=');
  expect(held().sum).toBe('==SUM(A1:A{{ $json.n }})*2');
  // The caret is still at the start, so this deletes the "=" of the text. Only the mark is left in
  // front of `SUM`, and undo brings the other one back.
  await press('{Delete}');
  expect(held().sum).toBe('=SUM(A1:A{{ $json.n }})*2');
  await press(UNDO);
  expect(held().sum).toBe('==SUM(A1:A{{ $json.n }})*2');
  // A fixed value cannot start with "=", because that would make it an Expression. So the button changes nothing.
  await userEvent.click(toFixed('公式')!);
  expect(held().sum).toBe('==SUM(A1:A{{ $json.n }})*2');
});

test('composed text is saved once, and Escape during a composition does not close the window', async () => {
  // The three fields cover different inputs: a fixed value that can become an Expression, a
  // textarea, and an Expression.
  const { held, close } = await openForm(
    [
      { key: 'a', label: '標題', allowsExpression: true },
      { key: 'b', label: '備註', kind: 'textarea' },
      { key: 'c', label: '算式', allowsExpression: true },
    ],
    { a: '前', b: '前', c: '=前' },
  );
  for (const [name, key, before] of [
    ['標題', 'a', '前'],
    ['備註', 'b', '前'],
    ['算式', 'c', '=前'],
  ] as const) {
    await box(name).click();
    await press('{Control>}{End}{/Control}');
    // An input method replaces its unfinished text several times before the end. If an
    // intermediate text were saved as well, the value would contain "台" twice.
    await compose('ㄊㄞ');
    await compose('台');
    const { activeElement } = document;
    // This Escape belongs to the input method, which `isComposing` tells, so the dialog must
    // ignore it.
    activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true, cancelable: true }),
    );
    await endComposing('台北');
    expect(held()[key]).toBe(`${before}台北`);
    // The same element must keep the focus, because replacing the input in the middle would break
    // off the composition.
    expect(document.activeElement).toBe(activeElement);
  }
  expect(close).not.toHaveBeenCalled();
});

test('dropped data is inserted at the pointer and selected, and the first undo removes it', async () => {
  const { held } = await openForm(
    [
      { key: 'to', label: '收件人', allowsExpression: true },
      { key: 'on', label: '開關', kind: 'boolean', allowsExpression: true },
      { key: 'code', label: '程式', kind: 'code', language: 'javascript' },
      { key: 'plain', label: '純文字' },
    ],
    { to: 'abc', on: true, code: 'return ;' },
  );
  const boxes = () => [...document.querySelectorAll('[data-test=field-drop]')];
  // Two of the four fields use the code editor here: the address, which allows an Expression, and
  // the script. Dropping before both have loaded would miss their lines.
  await expect.poll(() => document.querySelectorAll('.cm-content').length).toBe(2);
  const drop = async (at: number) => {
    const mouse = await pickUp(page.getByText('拖我'));
    // Aims at the text line if the field has an editor, otherwise at the middle of the whole
    // field.
    await mouse.moveTo(boxes()[at]!.querySelector('.cm-line') ?? boxes()[at]!);
    // While something is dragged, the fields that can take it are outlined. The last one allows no
    // Expression and is no script, so it is left out.
    expect(boxes().map((each) => each.classList.contains('outline-2'))).toEqual([true, true, true, false]);
    await mouse.release();
  };

  await drop(0);
  // The drop turns the fixed `abc` into an Expression. The undo below removes the inserted piece
  // only, so the "=" stays.
  await expect.poll(() => held().to).toBe('=abc{{ $json.name }}');
  await expect.poll(() => String(getSelection())).toBe('{{ $json.name }}');
  await press(UNDO);
  expect(held().to).toBe('=abc');
  await drop(1);
  // A switch has no text to insert into, so the dropped piece replaces its whole value.
  await expect.poll(() => held().on).toBe('={{ $json.name }}');
  await drop(2);
  // A script reads the data directly, so the piece is inserted without its braces.
  await expect.poll(() => held().code).toBe('return ;$json.name');
});

test('the buttons for a fixed value and an Expression are shown while the pointer or the focus is in the field or its open list', async () => {
  await openForm([
    {
      key: 'method',
      label: '方法',
      kind: 'select',
      allowsExpression: true,
      options: [
        { value: 'GET', label: 'GET' },
        { value: 'POST', label: 'POST' },
      ],
    },
    { key: 'none', label: '別的', allowsExpression: true },
  ]);
  expect(toExpression('方法')).toBeNull();
  await page.getByRole('combobox', { name: '方法' }).click();
  // The pointer is now in the open list and not over the field itself, and the buttons must stay.
  await page.getByRole('option', { name: 'POST' }).hover();
  expect(toExpression('方法')).not.toBeNull();
  await page.getByRole('option', { name: 'POST' }).click();
  await expect.element(page.getByRole('combobox', { name: '方法' })).toHaveFocus();
  // The two buttons can be reached from the input by the keyboard, wherever the pointer is.
  await commands.moveMouse(0, 0, 1);
  // Only the focus keeps the buttons visible now. They come before the input, so one step back
  // reaches the second of them.
  await press('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).toBe(toExpression('方法'));
  // The first Tab returns to the select, the second goes on to the next field. The buttons of that
  // field are not shown yet, so they do not catch the focus.
  await press('{Tab}{Tab}');
  await expect.element(box('別的')).toHaveFocus();
});

// `x` depends on two conditions: the mode must be "a", and the workflow must belong to a project.
test('a hidden field keeps its value, and a private workflow hides the fields that are of no use to it', async () => {
  const { held, put, redraw } = await openForm(
    [
      {
        key: 'mode',
        label: '方式',
        kind: 'select',
        options: [
          { value: 'a', label: '甲' },
          { value: 'b', label: '乙' },
        ],
      },
      { key: 'x', label: '只在甲', showWhen: { mode: 'a' }, section: '進階', hiddenOnPrivateWorkflow: true },
    ],
    { mode: 'a', x: '字' },
  );
  await expect.element(page.getByRole('region', { name: '進階' })).toBeVisible();
  await page.getByRole('combobox', { name: '方式' }).click();
  await page.getByRole('option', { name: '乙' }).click();
  await expect.element(box('只在甲')).not.toBeInTheDocument();
  // Hiding the field must not remove `x`, so that its text is back once the mode is "a" again.
  expect(held()).toEqual({ mode: 'b', x: '字' });
  put({ mode: 'a' });
  await expect.element(box('只在甲')).toBeVisible();
  await redraw({ privateWorkflow: true });
  expect(box('只在甲').query()).toBeNull();
});

test('credentials that could not be read are not reported as deleted', async () => {
  // Without `credentials`, the list counts as still being read. The saved id is the number 7,
  // while the list below has the text "7", and both must count as the same credential.
  const { held, redraw } = await openForm([{ key: 'auth', label: '憑證', kind: 'credential' }], { auth: 7 });
  const missing = page.getByText('這裡找不到選的憑證。');
  const none = page.getByText('還沒有憑證開放給這個工作流');
  await expect.element(page.getByRole('combobox', { name: '憑證' })).toHaveTextContent('還沒讀到憑證');
  // Neither message may appear yet, because nothing is known about the list.
  expect({ missing: missing.query(), none: none.query() }).toEqual({ missing: null, none: null });

  await redraw({ credentials: loadedRead([{ id: '7', name: '公司帳號', type: 'mail' }]) });
  await expect.element(page.getByRole('combobox', { name: '憑證' })).toHaveTextContent('公司帳號');
  expect(missing.query()).toBeNull();
  await redraw({ credentials: loadedRead([]), disabled: true });
  await expect.element(missing).toBeVisible();
  // A disabled form still shows the warning, but offers no way to change the value.
  expect(page.getByRole('button', { name: '清掉' }).query()).toBeNull();
  await redraw({ credentials: loadedRead([]) });
  await expect.element(none).toBeVisible();
  await page.getByRole('button', { name: '清掉' }).click();
  // Clearing saves null and keeps the key.
  expect(held().auth).toBeNull();
});

test('simple fields save their values in the format that a run reads', async () => {
  const { held } = await openForm(
    [
      { key: 'on', label: '開關', kind: 'boolean' },
      { key: 'count', label: '數量', kind: 'number' },
      { key: 'hour', label: '幾點', kind: 'number', min: 0, max: 23 },
      {
        key: 'days',
        label: '星期',
        kind: 'select',
        multiple: true,
        numeric: true,
        options: [1, 2, 3].map((value) => ({ value, label: `週${value}` })),
      },
      { key: 'note', label: '說明', kind: 'notice', content: '第一行\n第二行' },
      { key: 'new', label: '新的', kind: 'hologram' },
      { key: 'method', label: '方法', default: 'GET' },
    ],
    { on: ' TRUE ', count: 1, days: 2, hour: 9 },
  );
  await page.getByRole('button', { name: '開關' }).click();
  await page.getByRole('spinbutton', { name: '數量' }).click();
  await press('.05');
  // The text " TRUE " counts as true, so one press gives false. `days` is still the bare 2, since
  // only an edit may rewrite a value.
  expect(held()).toEqual({ on: false, count: 1.05, days: 2, hour: 9 });
  // An incomplete number is not saved, and typing can continue.
  await press('e');
  expect(held().count).toBe(1.05);
  await press('2');
  expect(held().count).toBe(105);
  await press('{Control>}a{/Control}4000123412341234567');
  // A long number is kept with all its digits.
  expect(String(held().count)).toBe('4000123412341234567');
  await press('{Control>}a{/Control}{Backspace}');
  // An empty input saves null, which must stay different from the 0 that is typed next.
  expect(held().count).toBeNull();
  await press('0');
  expect(held().count).toBe(0);
  await page.getByRole('spinbutton', { name: '幾點' }).click();
  await press('{Control>}a{/Control}25');
  await expect.element(page.getByText('請輸入 0 到 23 的數字')).toBeVisible();
  // The 2 was valid on its own and was saved. 25 is above 23, so the saved value stays 2, and
  // deleting the 5 makes the text valid again.
  expect(held().hour).toBe(2);
  await press('{Backspace}');
  await expect.element(page.getByText('請輸入 0 到 23 的數字')).not.toBeInTheDocument();
  await page.getByRole('checkbox', { name: '週3' }).click();
  // The single 2 counts as a list of one, and the new choice is added as a number, not as a text.
  expect(held().days).toEqual([2, 3]);
  await page.getByRole('checkbox', { name: '週2' }).click();
  expect(held().days).toEqual([3]);
  await expect.element(page.getByRole('note').first()).toHaveTextContent('第一行');
  await expect.element(page.getByText('這個版本尚未支援「hologram」欄位型別。')).toBeVisible();
  await expect.element(box('方法')).toHaveAttribute('placeholder', 'GET');
  // The default is shown only as a placeholder. Opening the form must not write it into the
  // parameters.
  expect(held()).not.toHaveProperty('method');
});

test('the result of an Expression is shown in a panel during typing, and as a line afterwards', async () => {
  const { redraw } = await openForm(
    [{ key: 'a', label: '甲', allowsExpression: true, description: '說明文字', required: true }],
    { a: '={{ $json.a }}' },
    { previews: { a: { b: 1 } }, hasInput: true },
  );
  // While the field is not being edited, the result is a single compact line.
  await expect.element(page.getByText('{"b":1}').first()).toBeVisible();
  await expectAccessible();
  // The control is a code editor, which the browser does not focus from a label, so this also
  // covers `focusEditor`.
  await page.getByText('甲', { exact: true }).click();
  await expect.element(box('甲')).toHaveFocus();
  const result = page.getByTestId('expression-result');
  await expect.element(result).toHaveTextContent(/運算結果.*"b": 1.*提示：.*JavaScript/);
  await redraw({ errors: { a: '沒有這個欄位' } });
  // The error takes the place of the result, although the preview is still passed.
  await expect.element(result).toHaveTextContent('沒有這個欄位');
  await redraw({ disabled: true });
  await expect.element(result).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: '改用固定值' })).toBeDisabled();
});

test('an edit in an imported collection changes only that condition, and typed text stays in its row', async () => {
  // This is the shape of an imported node: the list sits in a wrapper with other settings, and its
  // keys differ from those of the fields. `leftValue` is shown as `value`, and the operation "gt"
  // as "greater".
  const conditions = [
    { id: 'a', leftValue: '=1', operator: { type: 'number', operation: 'gt' }, rightValue: 'x' },
    { id: 'b', leftValue: '乙', operator: { type: 'string', operation: 'equals' }, rightValue: 'y' },
    { id: 'c', leftValue: '丙', operator: { type: 'string', operation: 'equals' }, rightValue: 'z' },
  ];
  const { held } = await openForm(
    [
      {
        key: 'conditions',
        label: '條件',
        kind: 'collection',
        wrapperKey: 'conditions',
        fields: [
          { key: 'value', label: '值', allowsExpression: true, n8nKeys: ['leftValue'] },
          {
            key: 'operator',
            label: '比較',
            kind: 'select',
            choiceKey: 'operation',
            aliases: { gt: 'greater' },
            options: ['greater', 'equals', 'empty'].map((value) => ({ value, label: value })),
          },
          {
            key: 'other',
            label: '比較的值',
            n8nKeys: ['rightValue'],
            showWhen: { operator: ['greater', 'equals'] },
          },
        ],
      },
    ],
    { conditions: { combinator: 'or', options: { version: 2 }, conditions } },
  );
  await expectAccessible();
  const read = () => (held().conditions as { conditions: Values[] }).conditions;
  await box('值').nth(1).click();
  await press('{Control>}{End}{/Control}二');
  // The edit is written back under the imported key. The wrapper, the ids and the other two
  // conditions must come through unchanged.
  expect(held().conditions).toEqual({
    combinator: 'or',
    options: { version: 2 },
    conditions: [conditions[0], { ...conditions[1], leftValue: '乙二' }, conditions[2]],
  });

  await page.getByRole('combobox', { name: '比較' }).first().click();
  await page.getByRole('option', { name: 'empty' }).click();
  // The select owns only `operation`, so `type` must survive the choice.
  expect(read()[0]!.operator).toEqual({ type: 'number', operation: 'empty' });
  // "empty" needs no second value, so the first of the three rows no longer shows that input.
  await expect.poll(() => box('比較的值').elements().length).toBe(2);

  await page.getByRole('button', { name: '收合這一列' }).last().click();
  const second = await box('值').nth(1).findElement();
  await page.getByRole('button', { name: '移除這一列' }).first().click();
  expect(read().map(({ id }) => id)).toEqual(['b', 'c']);
  // The same DOM element must move up to the first place. If rows were matched by position, typed
  // text and the collapsed state would pass to the wrong row.
  expect(await box('值').first().findElement()).toBe(second);
  await expect.element(page.getByRole('button', { name: '展開這一列' })).toBeVisible();
  await page.getByRole('button', { name: '新增一列' }).click();
  await expect.element(page.getByText('第 3 列')).toBeVisible();
  // A new row gets the imported keys too, so that it has the same form as its neighbours.
  expect(read()[2]).toEqual({ leftValue: '', rightValue: '' });
});

test('an option of a group is saved when it is added, and is gone from the value once it is removed', async () => {
  const { held, redraw } = await openForm([
    {
      key: 'options',
      label: '更多設定',
      kind: 'group',
      addable: true,
      addLabel: '新增設定',
      fields: [
        { key: 'timeout', label: '逾時', kind: 'number', default: 5 },
        { key: 'proxy', label: '代理' },
      ],
    },
    { key: 'plain', label: '', kind: 'group', fields: [{ key: 'inner', label: '裡面' }] },
  ]);
  await page.getByRole('button', { name: '新增設定' }).click();
  await page.getByRole('menuitem', { name: '逾時' }).click();
  // Adding the option writes its default at once, without any typing. Removing it must delete the
  // key and not only empty its value.
  expect(held().options).toEqual({ timeout: 5 });
  await page.getByRole('button', { name: '移除逾時' }).click();
  expect(held().options).toEqual({});
  await box('裡面').click();
  await press('字');
  // A group without a label still saves its fields inside of its own key.
  expect(held().plain).toEqual({ inner: '字' });
  await redraw({ disabled: true });
  expect(page.getByRole('button', { name: '新增設定' }).query()).toBeNull();
});

test('what is typed right after a row or an option was added goes into its first input', async () => {
  const { held } = await openForm([
    { key: 'headers', label: '標頭', kind: 'keyValue' },
    {
      key: 'conditions',
      label: '條件',
      kind: 'collection',
      addLabel: '新增條件',
      fields: [{ key: 'left', label: '左邊' }],
    },
    {
      key: 'options',
      label: '更多設定',
      kind: 'group',
      addable: true,
      addLabel: '新增設定',
      fields: [
        { key: 'proxy', label: '代理' },
        { key: 'timeout', label: '逾時', kind: 'number', default: 5 },
      ],
    },
    { key: 'keeps', label: '保留其他欄位', kind: 'boolean', default: true },
  ]);
  // The space is a part of the check: if the focus had stayed on the button, it would press the
  // button again.
  const typed = 'a b';
  await page.getByRole('button', { name: '新增一列' }).click();
  await press(typed);
  // The first input of a map row is its name, so the typed text becomes a key with an empty value.
  await expect.poll(held).toMatchObject({ headers: { [typed]: '' } });
  await page.getByRole('button', { name: '新增條件' }).click();
  await press(typed);
  await expect.poll(held).toMatchObject({ conditions: [{ left: typed }] });
  await page.getByRole('button', { name: '新增設定' }).click();
  await page.getByRole('menuitem', { name: '代理' }).click();
  await press(typed);
  await expect.poll(held).toMatchObject({ options: { proxy: typed } });
  await page.getByRole('button', { name: '新增設定' }).click();
  await page.getByRole('menuitem', { name: '逾時' }).click();
  await press('30');
  // The option starts with its default of 5. Typing must replace that, since added digits would
  // give 530 or 305.
  await expect.poll(held).toMatchObject({ options: { timeout: 30 } });
});

test('a map of 800 rows shows those in view, and a change keeps them all', async () => {
  const headers = Object.fromEntries(Array.from({ length: 800 }, (_, at) => [`h${at}`, `值${at}`]));
  const { held } = await openForm([{ key: 'headers', label: '標頭', kind: 'keyValue' }], { headers });
  await expect.poll(() => box('值').elements().length).toBeGreaterThan(10);
  // Far fewer inputs than rows may exist, because drawing all 800 would make the form slow.
  // Scrolling to the last one must then draw more.
  expect(box('值').elements().length).toBeLessThan(100);
  const drawn = box('值').elements().length;
  (await box('值').last().findElement()).scrollIntoView();
  await expect.poll(() => box('值').elements().length).toBeGreaterThan(drawn);
  await box('值').first().click();
  await press('甲');
  // Compares the whole map, so a save that wrote only the drawn rows would fail here. Where the
  // character lands in the first value does not matter.
  expect(held().headers).toEqual({ ...headers, h0: expect.stringContaining('甲') as string });
});

test('a name can be typed letter by letter in one row of a map, even after a "="', async () => {
  const { held, put, halfTyped } = await openForm([{ key: 'headers', label: '標頭', kind: 'keyValue' }], {
    headers: { accept: '*/*' },
  });
  await page.getByRole('button', { name: '新增一列' }).click();
  // A row without a name and a value is not saved yet, so the map is unchanged.
  expect(held().headers).toEqual({ accept: '*/*' });
  await box('名稱').nth(1).click();
  // The key of the map changes with each letter. The row must keep its input and focus all the
  // same, and "=" is a normal character in a name.
  await press('=auth');
  expect(held().headers).toEqual({ accept: '*/*', '=auth': '' });
  await press('{Tab}');
  await press('{{{{ $json.key }}');
  await page.getByRole('button', { name: '這個值含有' }).click();
  expect(held().headers).toEqual({ accept: '*/*', '=auth': '={{ $json.key }}' });

  const second = await box('名稱').nth(1).findElement();
  await page.getByRole('button', { name: '移除第 1 列' }).click();
  // The remaining row must keep its DOM element although it is now the first one.
  expect(await box('名稱').findElement()).toBe(second);
  await page.getByRole('button', { name: '移除第 1 列' }).click();
  // A map that loses its last row is saved as null, not as an empty object.
  expect(held().headers).toBeNull();

  // A value without a name is not in the saved map yet. It exists only in its input.
  await page.getByRole('button', { name: '新增一列' }).click();
  // An empty row holds no typed text, so there is nothing to report as unsaved.
  expect(halfTyped).not.toHaveBeenCalled();
  await box('值').click();
  await press('a');
  // The value "a" has no name to be saved under, so the form reports it. Naming the row saves both
  // and withdraws the report.
  await expect.poll(() => halfTyped.mock.lastCall?.[1]).toBe('form');
  await box('名稱').click();
  await press('b');
  await expect.poll(() => halfTyped.mock.lastCall?.[1]).toBeNull();
  expect(held().headers).toEqual({ b: 'a' });

  // A map may also be stored as a list of names and values. An edit must keep that form and the
  // extra `note`, while the edited number 1 becomes the text "12".
  put({ headers: [{ name: 'a', value: 1, note: 'kept' }] });
  await box('值').click();
  await press('2');
  expect(held().headers).toEqual([{ name: 'a', value: '12', note: 'kept' }]);
});
