/*
 * Checks the text inputs in a real browser, mainly where the shown text and the reported value
 * differ: an unfinished number, a trimmed space, a composition, or a secret with line breaks. Most
 * tests type into an input whose parent stores what is reported, because these differences only
 * matter once the value comes back as a prop. The last checks cover the surroundings, such as
 * groups and labels.
 */
import { keepUndoInBox } from '@velmora/core/web/keyboard/keep-undo-in-box';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { InputGroup, InputGroupText } from '../input-group';
import { Label } from '../label';
import { SecretInput } from './secret-input';
import { TextInput, type TextInputProps } from './text-input';

type Value = string | number | null;

/**
 * A controlling parent. It reports each change before it decides whether to store it, so a refused
 * value is still seen by the test but does not come back to the input.
 */
function Owner({
  start,
  reported,
  accepts = () => true,
  ...rest
}: TextInputProps & {
  start: Value;
  reported?: (value: Value) => void;
  accepts?: (value: Value) => boolean;
}) {
  const [value, setValue] = useState(start);
  return (
    <>
      <TextInput
        {...rest}
        value={value}
        onChange={(next) => {
          reported?.(next);
          if (accepts(next)) setValue(next);
        }}
      />
      <button onClick={() => setValue(2)}>從外面改成 2</button>
    </>
  );
}

// Both types are run, because the browser itself filters and parses the text only for the type
// number.
test.each(['text', 'number'])('a number input of type %s shows "1." while its value is 1', async (type) => {
  const reported = vi.fn();
  const screen = await render(<Owner start={null} number type={type} reported={reported} />);
  const box = screen.container.querySelector('input')!;
  box.focus();
  await userEvent.keyboard('1.');
  // "1." is reported as 1. If the box were then rewritten from that value, the point would be lost
  // and the next key would give 15 instead of 1.5.
  expect(reported).toHaveBeenLastCalledWith(1);
  await userEvent.keyboard('5');
  expect(reported).toHaveBeenLastCalledWith(1.5);
  expect(box.value).toBe('1.5');
  // A value that does not come from typing must replace the typed text.
  await screen.getByText('從外面改成 2').click();
  expect(box.value).toBe('2');
  await userEvent.clear(box);
  // An emptied number input reports an empty text, not null or 0.
  expect(reported).toHaveBeenLastCalledWith('');
});

test('in a trimming input, a space can be typed between two words', async () => {
  const reported = vi.fn();
  const screen = await render(<Owner start="" trim reported={reported} />);
  const box = screen.getByRole('textbox');
  await box.click();
  await userEvent.keyboard('a ');
  // Only the report is trimmed. If the box lost its space too, the next key would give "ab".
  expect(reported).toHaveBeenLastCalledWith('a');
  await expect.element(box).toHaveValue('a ');
  await userEvent.keyboard('b');
  expect(reported).toHaveBeenLastCalledWith('a b');
});

test('if the owner refuses a change, the previous text is shown again', async () => {
  const screen = await render(<Owner start="甲" accepts={() => false} />);
  const box = screen.getByRole('textbox');
  await box.click();
  await userEvent.keyboard('乙');
  await expect.element(box).toHaveValue('甲');
});

test('composed text is reported once and completely', async () => {
  const screen = await render(<Owner start="我" trim />);
  const box = screen.getByRole('textbox');
  await box.click();
  await userEvent.keyboard('{End}');
  await compose('ㄇㄣ');
  await expect.element(box).toHaveValue('我ㄇㄣ');
  await compose('們');
  await endComposing('們');
  await expect.element(box).toHaveValue('我們');
});

test('the secret cannot be copied, cut or dragged out, and callers cannot make it a password input', async () => {
  const reported = vi.fn();
  // The type and autoComplete given here must lose against the ones that the secret input sets
  // itself after spreading its props.
  const secret = (value: string) => (
    <SecretInput value={value} onChange={reported} type="password" autoComplete="on" aria-label="金鑰" />
  );
  const screen = await render(secret('abc'));
  const box = (await screen.getByRole('textbox').findElement()) as HTMLInputElement;
  expect(box).toMatchObject({ type: 'text', autocomplete: 'off', spellcheck: false });
  for (const type of ['copy', 'cut']) {
    // dispatchEvent returns false if a handler has prevented the default action, which here is the
    // copy or cut.
    expect(box.dispatchEvent(new ClipboardEvent(type, { bubbles: true, cancelable: true }))).toBe(false);
  }
  expect(box.dispatchEvent(new DragEvent('dragstart', { bubbles: true, cancelable: true }))).toBe(false);
  box.focus();
  await userEvent.keyboard('{End} ');
  // The space at the end is reported too, so a secret is not trimmed.
  expect(reported).toHaveBeenLastCalledWith('abc ');
});

test('a pasted key can be deleted again, and keeps its line breaks, even if more is typed', async () => {
  const reported = vi.fn();
  function Secret() {
    const [value, change] = useReportedValue<string>('', reported);
    return <SecretInput value={value} onChange={change} aria-label="金鑰" />;
  }
  const screen = await render(<Secret />);
  const box = screen.getByRole('textbox');
  await box.click();
  const clipboardData = new DataTransfer();
  // The line breaks inside come back as single line feeds, and the one at the end is dropped, so
  // the later "!" directly follows the last dash.
  clipboardData.setData('text/plain', '-- BEGIN --\r\nAbC=\r\n-- END --\r\n');
  // A dispatched paste event inserts nothing by itself, so the text in the box comes from the
  // input's own handler.
  const paste = async () =>
    (await box.findElement()).dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  onTestFinished(keepUndoInBox(document));
  // Deleting and undoing must each lead back to an empty value, which is also the start for the
  // next paste.
  for (const keys of ['{Control>}a{/Control}{Delete}', '{Control>}z{/Control}']) {
    await paste();
    await userEvent.keyboard(keys);
    expect(reported).toHaveBeenLastCalledWith('');
  }
  await paste();
  await userEvent.keyboard('!');
  // Typing reports the whole text again, so the marks that stand for line breaks in the box must
  // be turned back each time.
  expect(reported).toHaveBeenLastCalledWith('-- BEGIN --\nAbC=\n-- END --!');
});

test('a text input belongs to a group only if it is a direct child', async () => {
  const screen = await render(
    <InputGroup>
      <InputGroupText>NT$</InputGroupText>
      <TextInput data-test="cell" />
      <div>
        <TextInput data-test="deeper" />
      </div>
    </InputGroup>,
  );
  // The border shows the membership: an input in a group gives up its own, and the deeper one
  // keeps 1 px.
  const borderOf = (name: string) =>
    getComputedStyle(screen.container.querySelector(`[data-test=${name}]`)!).borderTopWidth;
  expect([borderOf('cell'), borderOf('deeper')]).toEqual(['0px', '1px']);
});

test('a press on the title focuses its control', async () => {
  const screen = await render(
    <Label label="電話" htmlFor="phone" required>
      <TextInput id="phone" />
    </Label>,
  );
  await screen.getByText('電話').click();
  await expect.element(screen.getByRole('textbox')).toHaveFocus();
  await expect.element(screen.getByLabelText('必填')).toBeInTheDocument();
});

test('Escape during a composition keeps the text of a search input', async () => {
  const screen = await render(<Owner start="竹子" type="search" />);
  const box = screen.getByRole('searchbox');
  await box.click();
  await userEvent.keyboard('{End}');
  await compose('ㄅ');
  // Browsers may clear a search input on Escape, but during a composition the key is meant for the
  // input method.
  await userEvent.keyboard('{Escape}');
  await expect.element(box).toHaveValue('竹子ㄅ');
  // The composition is still alive after Escape, so its final text replaces ㄅ and 竹子 stays.
  await endComposing('布');
  await expect.element(box).toHaveValue('竹子布');
});
