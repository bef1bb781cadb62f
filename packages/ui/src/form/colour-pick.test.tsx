/*
 * Checks in a real browser when the colour button reports a colour, with presets and without. The
 * system's picker never opens: its hidden input is driven by hand, first with moves and then with
 * a final `change` event.
 */
import { writeAtOnce } from '@velmora/test-kit/write-at-once';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ColourPick } from './colour-pick';

const PRESETS = ['#112233', '#445566'];

/** Simulates the system's colour picker, which reports each move and then the final choice. */
function pickerOf(container: Element) {
  const input = container.querySelector<HTMLInputElement>('input[type=color]')!;
  // Cancelling the click keeps the real picker shut, so the number of calls stands for how often
  // it would have opened.
  const opened = vi.fn((event: Event) => event.preventDefault());
  input.addEventListener('click', opened);
  return {
    input,
    opened,
    move: (colour: string) => writeAtOnce(input, colour),
    // This writes no new value, so React reports no change for it. Only a listener added to the
    // element itself hears the final choice.
    settle: () => input.dispatchEvent(new Event('change', { bubbles: true })),
  };
}

/**
 * Feeds each reported colour back as `value`, as a real owner would.
 */
function Pick({ presets, onPick }: { presets?: string[]; onPick: (colour: string) => void }) {
  const [value, setValue] = useState('#112233');
  const change = (colour: string) => {
    onPick(colour);
    setValue(colour);
  };
  return <ColourPick label="框線顏色" value={value} onChange={change} presets={presets} />;
}

test('with presets, a swatch picks at once and the system’s picker only with its final choice', async () => {
  const picked = vi.fn();
  const { container } = await render(<Pick presets={PRESETS} onPick={picked} />);
  const picker = pickerOf(container);
  const swatches = () => [...document.querySelectorAll('[data-colour]')];
  await page.getByRole('button', { name: '框線顏色' }).click();
  // The starting colour equals the first preset, so only that swatch is pressed.
  await expect
    .poll(() => swatches().map((one) => one.getAttribute('aria-pressed')))
    .toEqual(['true', 'false']);
  await page.elementLocator(swatches()[1]!).click();
  expect(picked).toHaveBeenLastCalledWith('#445566');
  await expect.poll(swatches).toEqual([]);

  // This relies on the focus being back on the button after the panel has closed: Enter then opens
  // the panel again.
  await userEvent.keyboard('{Enter}');
  await page.getByRole('button', { name: '其他顏色' }).click();
  expect(picker.opened).toHaveBeenCalledOnce();
  picker.move('#aaaaaa');
  picker.move('#bbbbbb');
  // The one call is still that of the swatch, as the two moves added none.
  expect(picked).toHaveBeenCalledOnce();
  picker.settle();
  expect(picked).toHaveBeenCalledTimes(2);
  expect(picked).toHaveBeenLastCalledWith('#bbbbbb');
  await expect.poll(swatches).toEqual([]);
});

test('without presets, the system’s picker opens at once, and every move in it picks a colour', async () => {
  const picked = vi.fn();
  const { container } = await render(<Pick onPick={picked} />);
  const picker = pickerOf(container);
  await page.getByRole('button', { name: '框線顏色' }).click();
  expect(picker.opened).toHaveBeenCalledOnce();
  picker.move('#aaaaaa');
  picker.move('#bbbbbb');
  picker.settle();
  // Two moves give two calls; the final choice adds no third one.
  expect(picked.mock.calls).toEqual([['#aaaaaa'], ['#bbbbbb']]);
  expect(picker.input.value).toBe('#bbbbbb');
});
