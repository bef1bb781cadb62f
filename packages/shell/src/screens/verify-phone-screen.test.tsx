/*
 * Runs the phone screen in a browser with fake requests, from entering the number to an accepted
 * code. Each test calls setUp for a fresh screen and fresh mocks, then works through labels and
 * roles as a person would.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { VerifyPhoneScreen } from './verify-phone-screen';

async function setUp() {
  const sendCode = vi.fn(async () => ({ success: true, message: '已發送' }));
  // Accepts only 123456. Any other code is refused with the message that the tests look for.
  const checkCode = vi.fn(async (code: string) => ({ success: code === '123456', message: '不正確' }));
  const onVerified = vi.fn();
  await render(<VerifyPhoneScreen {...{ sendCode, checkCode, onVerified }} onSignOut={() => {}} />);
  const number = page.getByLabelText('手機號碼');
  // The pattern matches the label before, during and after sending, so one locator follows the
  // button through all its states.
  return { sendCode, onVerified, number, send: page.getByRole('button', { name: /發送/ }) };
}

test('a code is sent to the number with the chosen country code, and not again immediately', async () => {
  const { sendCode, number, send } = await setUp();
  await page.getByRole('combobox', { name: '國碼' }).click();
  await page.getByRole('option', { name: '日本 +81' }).click();
  await expect.element(send).toBeDisabled();
  await number.fill('090-1234');
  await send.click();
  // The hyphen and the leading zero are dropped before the country code is put in front: 090-1234
  // becomes 901234, then +81901234.
  expect(sendCode.mock.calls).toEqual([['+81901234']]);
  // The seconds count down while the test runs, so any number is accepted.
  await expect.element(send).toHaveTextContent(/^重新發送 \(\d+ 秒\)$/);
  await expect.element(send).toBeDisabled();
});

test('a refused code stays in its text box, can be changed, and is checked again with Enter', async () => {
  const { onVerified, number, send } = await setUp();
  expect(page.getByLabelText('輸入驗證碼').query()).toBeNull();
  await number.fill('0912345678');
  await send.click();
  const code = page.getByLabelText('輸入驗證碼');
  await code.fill('12345');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('不正確')).toBeVisible();
  expect(onVerified).not.toHaveBeenCalled();
  // The focus has stayed in the box, so typing 6 after the refused 12345 completes 123456.
  await userEvent.keyboard('6{Enter}');
  await expect.poll(() => onVerified.mock.calls).toHaveLength(1);
});

test('Enter sends the number; the focus stays there after a refusal, and moves on when a code was sent', async () => {
  const { sendCode, onVerified, number } = await setUp();
  // Refuses the first sending only. The next call falls back to the successful answer from setUp.
  sendCode.mockResolvedValueOnce({ success: false, message: '號碼不對' });
  await number.fill('091234567');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('號碼不對')).toBeVisible();
  await userEvent.keyboard('8{Enter}');
  await expect.element(page.getByLabelText('輸入驗證碼')).toHaveFocus();
  // The added 8 completes 0912345678. No country was chosen here, so +886 is the preselected code.
  expect(sendCode).toHaveBeenLastCalledWith('+886912345678');
  await userEvent.keyboard('123456{Enter}');
  await expect.poll(() => onVerified.mock.calls).toHaveLength(1);
});
