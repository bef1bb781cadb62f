/*
 * Tests in a real browser when typed fields report a value and what they show meanwhile. A small
 * owner component stores the value as a form would and records each report, so a test can tell
 * reports apart from values that come from outside. Most tests type, check that nothing has been
 * reported yet, and then finish with Enter, by leaving the input or by removing it.
 */
import { customTableFieldShape } from '@velmora/core/custom-table/field/custom-table-field';
import { removeChipLabel } from '@velmora/core/form/chip-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { ignoreMisaimedPresses } from '@velmora/core/web/press/ignore-misaimed-presses';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import * as v from 'valibot';
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FieldInput } from '../field-input';
import type { FieldInputProps } from '../field-input-props';

/**
 * Called on each render of the owner, so the input gets a new field object every time and cannot
 * rely on its identity.
 */
const fieldOf = (type: string, settings = {}) =>
  v.parse(customTableFieldShape, { id: 1, name: '備註', type, ...settings });

/**
 * Renders one field with a button beside it that can take the focus. The result holds the recorded
 * reports and functions for acting on the field from outside.
 */
async function openField(
  type: string,
  start: unknown,
  props: Partial<FieldInputProps> & { settings?: object } = {},
) {
  const reported: unknown[] = [];
  let store: (value: unknown) => void = () => {};
  let close = () => {};
  function Owner() {
    const [value, setValue] = useState(start);
    const [isOpen, setIsOpen] = useState(true);
    store = setValue;
    close = () => setIsOpen(false);
    // Only changes made through the input pass here. A value set with store goes straight into the
    // state and leaves reported untouched.
    const change = (next: unknown) => {
      reported.push(next);
      setValue(next);
    };
    return (
      <>
        {isOpen && (
          <FieldInput field={fieldOf(type, props.settings)} {...props} value={value} onChange={change} />
        )}
        <button>別處</button>
      </>
    );
  }
  const screen = await render(<Owner />);
  const box = screen.getByLabelText('備註');
  return {
    screen,
    reported,
    box,
    // The arrow reads the variable at the time of the call and so uses the function set by the
    // latest render.
    store: (value: unknown) => store(value),
    close: () => close(),
    leave: () => screen.getByText('別處').click(),
  };
}

test.each([
  ['string', '舊的', '舊的新'],
  ['number', 4, 42],
])('a %s that is being typed is reported before a sign-out', async (type, start, typed) => {
  const { box, reported } = await openField(type, start);
  await box.click();
  // Types only what is missing at the end: "新" for the text, and "2" to turn 4 into 42.
  await userEvent.keyboard(`{End}${String(typed).slice(String(start).length)}`);
  expect(reported).toEqual([]);
  // The input still has the focus here, so the report must come from the page's handling of
  // unsaved work and not from leaving the input.
  await pageUnsavedWork.mayLeave('sign-out', { ask: async () => false });
  expect(reported).toEqual([typed]);
});

test('a text is reported with its line breaks once the person leaves the input', async () => {
  const { box, reported, leave } = await openField('string', '第一行\n第二行');
  await expect.element(box).toHaveValue('第一行\n第二行');
  await box.click();
  // Control+End goes to the end of the whole text, while End alone would stop at the end of a
  // line.
  await userEvent.keyboard('{Control>}{End}{/Control}！');
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await compose('ㄕㄨ');
  await endComposing('書');
  // Neither Shift+Enter nor the end of a composition finishes the value.
  expect(reported).toEqual([]);
  await userEvent.keyboard('{Enter}');
  expect(reported).toEqual(['第一行\n第二行！\n書']);
  await leave();
  // Enter has already reported this text, so leaving the input must not report it a second time.
  expect(reported).toHaveLength(1);

  await box.click();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await leave();
  // An emptied text is reported as null and not as an empty string.
  expect(reported.at(-1)).toBe(null);
});

test('the Enter that ends a composition reports nothing', async () => {
  const { box, reported } = await openField('url', null);
  await box.click();
  // The first Enter belongs to the input method and only the second one to the field.
  await compose('ㄕㄨ');
  await userEvent.keyboard('{Enter}');
  expect(reported).toEqual([]);
  await endComposing('書');
  await userEvent.keyboard('{Enter}');
  expect(reported).toEqual(['書']);
});

test('a value saved by somebody else is shown at once, but never replaces text that is being typed', async () => {
  const { box, reported, store, leave, close } = await openField('phone', '02');
  await box.click();
  store('03');
  await expect.element(box).toHaveValue('03');
  await userEvent.keyboard('{End} 6');
  // Text has been typed by now, so this value has to wait. The 03 before it was shown at once,
  // because nothing had been typed yet.
  store('04');
  await nextFrames();
  await expect.element(box).toHaveValue('03 6');
  // When the typed text is deleted again, the waiting value can be shown.
  await userEvent.keyboard('{Backspace}{Backspace}');
  // The two backspaces bring back "03", the text before typing. Leaving therefore reports nothing
  // and lets the waiting 04 appear.
  await leave();
  await expect.element(box).toHaveValue('04');
  expect(reported).toEqual([]);

  await box.click();
  await userEvent.keyboard('{End} 5');
  store('05');
  await nextFrames();
  await leave();
  // Typed text wins over the 05 that arrived meanwhile. The splice empties the list, so the next
  // check sees only later reports.
  expect(reported.splice(0)).toEqual(['04 5']);

  await box.click();
  // Enter on unchanged text reports nothing. The digits after it are still unreported when the
  // input is removed, and removal must report them.
  await userEvent.keyboard('{End}{Enter}6789');
  close();
  await expect.element(box).not.toBeInTheDocument();
  expect(reported).toEqual(['04 56789']);
});

test('a value saved by somebody else changes no input during a composition', async () => {
  const { box, reported, store, leave } = await openField('string', '甲');
  await box.click();
  await userEvent.keyboard('{End}');
  await compose('ㄧˇ');
  store('丙');
  await nextFrames();
  await expect.element(box).toHaveValue('甲ㄧˇ');
  // Cancelling the composition leaves no typed text, so the waiting value may replace the old one.
  await compose('');
  await expect.element(box).toHaveValue('丙');

  await compose('ㄧˇ');
  store('丁');
  // This time the composition leaves text behind, so 丁 is not shown and the typed text is what
  // gets reported.
  await endComposing('乙');
  await expect.element(box).toHaveValue('丙乙');
  await leave();
  expect(reported).toEqual(['丙乙']);
});

test('an address gets its https:// and loses blanks, and is then shown as it is stored', async () => {
  const { box, reported, leave } = await openField('url', null);
  await box.click();
  await userEvent.keyboard(' a.example/b ');
  await leave();
  expect(reported).toEqual(['https://a.example/b']);
  await expect.element(box).toHaveValue('https://a.example/b');
});

test('a number input keeps text that is no number, and its prefix and suffix are not part of the value', async () => {
  const affix = { prefix: 'NT$', suffix: null };
  const { screen, box, reported, leave } = await openField('number', 480, { affix });
  await expect.element(screen.getByText('NT$')).toBeVisible();
  await box.click();
  // The value is reported as a number, so 1.50 comes back as 1.5 and the input then shows that.
  await userEvent.keyboard('{Control>}a{/Control}1.50');
  await leave();
  expect(reported).toEqual([1.5]);
  await expect.element(box).toHaveValue(1.5);
  await box.click();
  // "1.5e" is no number. Leaving must neither report it nor turn the stored value into null.
  await userEvent.keyboard('{End}e');
  await leave();
  expect(reported).toEqual([1.5]);

  await box.click();
  await userEvent.keyboard('{Control>}a{/Control}');
  const clipboardData = new DataTransfer();
  // Parentheses mark a negative amount, and the comma separates thousands, so the result is -1234.
  // The browser inserts nothing for a paste event sent by a script, so the text can only come from
  // the input's own handler.
  clipboardData.setData('text/plain', '(1,234)');
  (await box.findElement()).dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
  await leave();
  expect(reported).toEqual([1.5, -1234]);
});

test('scrolling the page over a number neither changes it nor ends the typing', async () => {
  const { box, reported, leave } = await openField('number', 480);
  await box.click();
  const { left, top } = (await box.findElement()).getBoundingClientRect();
  // The browser may show the tests' frame at a smaller scale.
  const frame = window.frameElement!.getBoundingClientRect();
  // For example, a frame drawn 600 pixels wide with an inner width of 1200 has scale 0.5, so
  // positions inside it count half in the outer page.
  const scale = frame.width / window.innerWidth;
  const point = { x: frame.left + (left + 20) * scale, y: frame.top + (top + 10) * scale };
  // Listens before the wheel is turned, because the event could otherwise pass before anyone waits
  // for it.
  const turned = new Promise((resolve) => addEventListener('wheel', resolve, { once: true }));
  await cdp().send('Input.dispatchMouseEvent', { type: 'mouseWheel', ...point, deltaX: 0, deltaY: 100 });
  await turned;
  // Typing without another click shows that the input kept the focus. The result 4801 shows that
  // the wheel left 480 as it was.
  await userEvent.keyboard('{End}1');
  await expect.element(box).toHaveValue(4801);
  await leave();
  expect(reported).toEqual([4801]);
});

test('several values are added with Enter, each with its prefix and suffix', async () => {
  const { screen, box, reported } = await openField('number', [12], {
    settings: { is_multiple: true },
    affix: { prefix: null, suffix: ' 公分' },
  });
  await box.click();
  // The first Enter comes with an empty box and must add nothing, so there is a single report.
  await userEvent.keyboard('{Enter}7{Enter}');
  expect(reported).toEqual([[12, 7]]);
  await expect.element(screen.getByText('7 公分', { exact: true })).toBeVisible();
  await screen.getByRole('button', { name: '12 公分' }).click();
  expect(reported.at(-1)).toEqual([7]);
});

test('a text of any length can be continued and emptied, and is shown in part to a person who may only read it', async () => {
  const long = '書'.repeat(100_000);
  const { box, reported, leave } = await openField('string', long);
  await box.click();
  await userEvent.keyboard('{Control>}{End}{/Control}完');
  await leave();
  expect(reported.splice(0)).toEqual([`${long}完`]);
  await box.click();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  await leave();
  expect(reported).toEqual([null]);

  const { container } = (await openField('string', long, { readonly: true })).screen;
  // The limit is far below the 100,000 characters of the value, so it fails if the whole text is
  // drawn.
  expect(container.textContent!.length).toBeLessThan(50_000);
});

test('a double click on × removes one of several texts, even if the next one is equal', async () => {
  // The returned function is run when the test ends, so other tests are not affected.
  onTestFinished(ignoreMisaimedPresses(window));
  const { screen, reported } = await openField('string', ['甲', '甲', '乙'], {
    settings: { is_multiple: true },
  });
  await screen
    .getByRole('button', { name: removeChipLabel('甲') })
    .first()
    .dblClick();
  // After the first click the next chip moves under the pointer. The second click must not remove
  // it, so one 甲 is left and there is one report.
  expect(reported).toEqual([['甲', '乙']]);
});

test('an empty read-only field is as high for several values as for one', async () => {
  const heightOf = async (settings: object) => {
    const { screen } = await openField('email', null, { readonly: true, settings });
    return screen.container.firstElementChild!.getBoundingClientRect().height;
  };
  // Without chips, the field for several values must fall back to the same framed box as the field
  // for one.
  expect(await heightOf({ is_multiple: true })).toBe(await heightOf({}));
});
