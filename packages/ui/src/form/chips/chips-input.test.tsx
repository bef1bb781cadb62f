/*
 * Drives the chip inputs in a real browser, because they depend on focus, caret, composition,
 * layout and drag events. `Field` plays the host: it keeps the chips and the text in state and
 * takes out a chip when its id is reported. The helpers below it query the document at each call,
 * so they see the latest render. The order of steps within a test matters, since focus, text and
 * selection carry over from one step to the next.
 */
import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import { ignoreMisaimedPresses } from '@velmora/core/web/press/ignore-misaimed-presses';
import { compose } from '@velmora/test-kit/input-method';
import { clickSteadily, untilHandRests } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ChipsInputChip } from './chip-item';
import { ChipsInput, ShownChips, type ChipsInputProps } from './chips-input';

/**
 * Each character becomes one chip, so '甲乙' gives the ids 甲 and 乙 with the labels 甲甲甲 and 乙乙乙.
 * Because id and label differ, a check can tell which of the two was passed on.
 */
const chipsOf = (labels: string): ChipsInputChip[] =>
  [...labels].map((label) => ({ id: label, label: label.repeat(3) }));

/**
 * `labels` only sets the initial state, so a rerender needs a new `key` to start with other chips.
 * The text is never cleared after `onAdd`, which several tests rely on.
 */
function Field({ labels = '甲乙丙', ...rest }: { labels?: string } & Partial<ChipsInputProps>) {
  const [chips, setChips] = useState(() => chipsOf(labels));
  const [words, setWords] = useState('');
  return (
    <ChipsInput
      {...rest}
      chips={chips}
      value={words}
      onValueChange={setWords}
      onRemove={(id) => setChips(chips.filter((chip) => chip.id !== id))}
    />
  );
}

const chips = () => [...document.querySelectorAll('[data-state][aria-labelledby]:not(button)')];
const words = () => chips().map((chip) => chip.textContent);
const picked = () => document.querySelector('[aria-current=true]:not(button)')?.textContent ?? null;

// Five presses of a held Backspace meet two characters. The first two delete them, and the other
// three find an empty input but are repeats, so they select nothing.
test('the keyboard selects and removes chips only if the caret is before all text', async () => {
  const screen = await render(<Field />);
  const box = screen.getByRole('textbox');
  await screen.getByText('甲甲甲', { exact: true }).click();
  await expect.element(box).toHaveFocus();
  await userEvent.keyboard('字字{Backspace>5/}');
  expect([picked(), words().length]).toEqual([null, 3]);
  const steps: [string, string | null][] = [
    ['{Backspace}', '丙丙丙'],
    ['{Backspace}', '乙乙乙'],
    ['{Home}', '甲甲甲'],
    ['{End}', '乙乙乙'],
    ['{ArrowRight}', null],
    ['{Home}', '乙乙乙'],
    ['a', null],
  ];
  // Each step starts from the selection that the step before left. The second Backspace removes 丙
  // and selects 乙, and Home with nothing selected picks the last chip, not the first. The key is
  // compared too, so that a failure names its step.
  for (const [key, chip] of steps) {
    await userEvent.keyboard(key);
    expect([key, picked()]).toEqual([key, chip]);
  }
  expect(words()).toEqual(['甲甲甲', '乙乙乙']);
});

test('the key removes the chip that was selected, also if another person has changed the chips meanwhile', async () => {
  const onRemove = vi.fn();
  // These props are fixed, so `onRemove` changes nothing by itself. The list only changes with a
  // rerender, as if the change came from elsewhere.
  const fieldOf = (labels: string) => (
    <ChipsInput chips={chipsOf(labels)} value="" onValueChange={() => {}} onRemove={onRemove} />
  );
  const screen = await render(fieldOf('甲乙丙丁'));
  await screen.getByRole('textbox').click();
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}{ArrowLeft}');
  expect(picked()).toBe('乙乙乙');
  // 乙 moves from index 1 to index 0. It stays selected because the input remembers the id and not
  // the index.
  await screen.rerender(fieldOf('乙丙丁'));
  expect(picked()).toBe('乙乙乙');
  await userEvent.keyboard('{Backspace}');
  expect(onRemove.mock.calls).toEqual([['乙']]);

  // The removed chip and the one after it are both gone. A remembered id that is not in the list
  // counts as no selection, so Delete has nothing to remove.
  await screen.rerender(fieldOf('甲丁'));
  await userEvent.keyboard('{Delete}');
  expect(onRemove).toHaveBeenCalledTimes(1);
});

test('Enter adds the text as it is and submits no form, and an Enter that ends a composition adds nothing', async () => {
  const added = vi.fn();
  const submitted = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  const form = (addOnEnter: boolean) => (
    <form onSubmit={submitted}>
      <Field onAdd={added} addOnEnter={addOnEnter} />
    </form>
  );
  const screen = await render(form(true));
  await screen.getByRole('textbox').click();
  await userEvent.keyboard(' a,b');
  // The composition is still open at the next Enter, so that key belongs to the input method.
  await compose('ㄘ');
  await userEvent.keyboard('{Enter}');
  expect(added).not.toHaveBeenCalled();
  await compose('');
  await userEvent.keyboard('{Enter}');
  // The text is still in the input, so this Enter would add it a second time if `addOnEnter` did
  // not withhold `onAdd`.
  await screen.rerender(form(false));
  await userEvent.keyboard('{Enter}');
  expect(added.mock.calls).toEqual([[' a,b']]);
  expect(submitted).not.toHaveBeenCalled();
});

test('text that was not confirmed with Enter is added once when the focus moves, a dialog closes or the input is removed', async () => {
  const added = vi.fn();
  const box = () => screen.getByRole('textbox').first();
  const draw = (isShown = true) => (
    <>
      {isShown && <Field onAdd={added} />}
      <button>別處</button>
    </>
  );
  const screen = await render(draw());
  await box().click();
  await userEvent.keyboard('一');
  await screen.getByRole('button', { name: '別處' }).click();
  await box().click();
  await userEvent.keyboard('二');
  // This event is not trusted, which is how the input tells it from the browser's own `change`. It
  // adds 一二.
  fireFocusedChange();
  // Now a blur follows with the same text. It adds nothing, because the input remembers what it
  // added last until the text is changed.
  await userEvent.tab();
  await box().click();
  await userEvent.keyboard('三');
  // Removal adds the text in the cleanup of the layout effect, while the input can still be read.
  await screen.rerender(draw(false));
  expect(added.mock.calls).toEqual([['一'], ['一二'], ['一二三']]);
});

test('in a number input, chips can only be removed with the pointer, and a read-only input shows only the chips', async () => {
  const pressed = vi.fn();
  const screen = await render(<Field inputType="number" />);
  await screen.getByRole('spinbutton').click();
  // The `selectionStart` of a number input is null, so the caret never counts as being at the
  // start, even if the input is empty.
  await userEvent.keyboard('{Backspace}{Backspace}');
  expect(words()).toHaveLength(3);
  await userEvent.click(document.querySelector('[aria-label="移除 乙乙乙"]')!);
  expect(words()).toEqual(['甲甲甲', '丙丙丙']);

  await screen.rerender(<ShownChips chips={chipsOf('甲丙')} onChipPress={pressed} />);
  expect(document.querySelector('input')).toBeNull();
  expect(document.querySelector('[draggable=true]')).toBeNull();
  await screen.getByRole('button', { name: '丙丙丙' }).click();
  expect(pressed).toHaveBeenCalledWith('丙');
});

test('without the focus, only one line of chips is shown, with the number of hidden ones', async () => {
  const screen = await render(
    <div style={{ width: 330 }}>
      <Field labels="一二三四五六七八九十" oneLine />
      <button>別處</button>
    </div>,
  );
  // Chips that do not fit stay in the layout for measuring, so counting elements would give 10
  // here. Only their visibility tells them apart.
  const seen = () => chips().filter((chip) => getComputedStyle(chip).visibility === 'visible').length;
  // The number of different top edges is the number of lines.
  const tops = () => new Set(chips().map((chip) => chip.getBoundingClientRect().top)).size;
  await expect.element(screen.getByText('+7')).toHaveAccessibleName('另有 7 個');
  expect([seen(), tops()]).toEqual([3, 1]);
  const mark = (await screen.getByText('+7').findElement()).getBoundingClientRect();
  // The line clips what overflows, so the number must end inside the frame to be readable.
  expect(mark.right).toBeLessThan(screen.container.querySelector('input')!.getBoundingClientRect().right);

  await screen.getByRole('textbox').click();
  expect(seen()).toBe(10);
  expect(tops()).toBeGreaterThan(1);
  // This is the event when another window gets the focus. The active element of the page stays the same.
  document.activeElement!.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  // A wrong collapse would only show after a render, so the check waits for a frame.
  await new Promise(requestAnimationFrame);
  expect(seen()).toBe(10);
  await screen.getByText('別處').click();
  await expect.poll(seen).toBe(3);
  (screen.container.firstElementChild as HTMLElement).style.width = '1000px';
  // The resize observer reports the new width later, hence the poll. All ten chips fit now, so no
  // number is left.
  await expect.poll(seen).toBe(10);
  expect(screen.getByText(/^\+/).query()).toBeNull();
});

test('a dragged chip is dropped after the middle of another one, and never on itself', async () => {
  const reordered = vi.fn();
  const screen = await render(<Field onReorder={reordered} />);
  const chipAt = (index: number) => chips()[index] as HTMLElement;
  await userEvent.dragAndDrop(chipAt(0), chipAt(0), {
    sourcePosition: { x: 8, y: 8 },
    targetPosition: { x: 40, y: 8 },
  });
  expect(reordered).not.toHaveBeenCalled();
  // Four pixels before the right edge is past the middle of 丙, so 甲 lands after it.
  const width = chipAt(2).getBoundingClientRect().width;
  await userEvent.dragAndDrop(chipAt(0), chipAt(2), {
    sourcePosition: { x: 8, y: 8 },
    targetPosition: { x: width - 4, y: 8 },
  });
  expect(reordered.mock.calls).toEqual([[['乙', '丙', '甲']]]);
  expect(document.querySelector('[data-test=drop-marker]')).toBeNull();
  // The new `key` mounts a fresh `Field`. A single chip has no other place to go and is not
  // draggable.
  await screen.rerender(<Field key="one" labels="甲" onReorder={reordered} />);
  expect(document.querySelector('[draggable=true]')).toBeNull();
});

test('at the place of the first ×, a double click removes one chip, and further clicks one each', async () => {
  // `ignoreMisaimedPresses` returns its own cleanup, which must run at the end so that later tests
  // are not affected.
  onTestFinished(ignoreMisaimedPresses(window));
  const screen = await render(<Field labels="一二三四五六七八九十甲" />);
  const firstCross = screen.getByRole('button', { name: /移除/ }).first();
  await clickSteadily(firstCross, 2, 200);
  expect(words()).toHaveLength(10);
  await untilHandRests();
  // As with the double click, the series removes one chip fewer than it has clicks: 11 − 1 = 10
  // before, and 10 − 9 = 1 here.
  await clickSteadily(firstCross, 10, 300);
  expect(words()).toHaveLength(1);
});
