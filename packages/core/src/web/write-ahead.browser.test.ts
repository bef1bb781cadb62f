import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { stopWritingAhead, writeAhead } from './write-ahead';

test('after a click has opened a place that is still loading, Enter leads to the next line at once', async () => {
  const opener = document.body.appendChild(document.createElement('button'));
  opener.textContent = '新的頁面';
  opener.addEventListener('click', () => writeAhead());
  onTestFinished(() => {
    stopWritingAhead();
    opener.remove();
  });
  await userEvent.click(opener);
  await userEvent.keyboard('{Enter}a');
  await expect.element(page.getByRole('textbox')).toHaveValue('\na');
});
