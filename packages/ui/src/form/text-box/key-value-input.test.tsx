/*
 * Checks that typing goes on in the same row while the pairs are replaced from outside.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KeyValueInput } from './key-value-input';

test('the caret stays in its row if another person removes the row above it', async () => {
  const onChange = vi.fn();
  const inputOf = (value: Record<string, string>) => <KeyValueInput value={value} onChange={onChange} />;
  const screen = await render(inputOf({ 地區: '台北', 語言: '中文', 幣別: 'TWD' }));
  await screen.getByRole('textbox', { name: '值' }).nth(1).click();
  await userEvent.keyboard('{End}');
  // 語言 moves from index 1 to 0. With the index as key, the focused input would now belong to 幣別.
  await screen.rerender(inputOf({ 語言: '中文', 幣別: 'TWD' }));
  await userEvent.keyboard('！');
  expect(onChange.mock.lastCall?.[0]).toEqual({ 語言: '中文！', 幣別: 'TWD' });
});
