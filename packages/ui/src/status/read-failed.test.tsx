/*
 * Takes one mounted message through the states of a read: the first reading, two kinds of failure
 * with a repeat, a failure without one, and a success. The same component is rendered again each
 * time, so a message that stayed from an earlier state would be noticed.
 */
import { failedRead, READING, loadedRead, type Read } from '@velmora/core/async/read';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ReadFailed } from './read-failed';

test('a failed read is told once with a button that repeats it, also above older rows, and no longer after a success', async () => {
  const again = vi.fn();
  const alert = page.getByRole('alert');
  const button = page.getByRole('button', { name: '再試一次' });
  const screen = await render(<ReadFailed read={READING} />);
  const show = (read: Read<unknown>) => screen.rerender(<ReadFailed read={read} />);
  await expect.element(screen.container).toBeEmptyDOMElement();

  // The second read has older rows and a failed refresh, and must look the same.
  for (const read of [
    failedRead('讀取失敗。', again),
    { ...loadedRead(['舊的']), stale: { words: '讀取失敗。', again } },
  ]) {
    // Without this, the press of the first round would count in the second.
    again.mockClear();
    await show(read);
    await expect.element(alert).toHaveTextContent('讀取失敗。');
    await button.click();
    expect(again).toHaveBeenCalledOnce();
  }

  // Without a function to repeat the read, there is no button.
  await show(failedRead('沒有權限。'));
  await expect.element(alert).toHaveTextContent('沒有權限。');
  await expect.element(button).not.toBeInTheDocument();
  await show(loadedRead([]));
  await expect.element(screen.container).toBeEmptyDOMElement();
});
