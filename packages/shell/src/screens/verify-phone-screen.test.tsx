import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { VerifyPhoneScreen } from './verify-phone-screen';

test('a code is sent to the number of the picked country, and its box stays for the next', async () => {
  const sendCode = vi.fn(async () => ({ success: true, message: '已發送' }));
  const checkCode = vi.fn(async (code: string) => ({ success: code === '123456', message: '不正確' }));
  const onVerified = vi.fn();
  await render(<VerifyPhoneScreen {...{ sendCode, checkCode, onVerified }} onSignOut={() => {}} />);

  await page.getByRole('combobox', { name: '國碼' }).click();
  await page.getByRole('option', { name: '日本 +81' }).click();
  const send = page.getByRole('button', { name: /發送/ });
  await expect.element(send).toBeDisabled();
  await page.getByLabelText('手機號碼').fill('090-1234');
  await send.click();
  expect(sendCode.mock.calls).toEqual([['+81901234']]);
  await expect.element(send).toHaveTextContent(/^重新發送 \(\d+ 秒\)$/);
  await expect.element(send).toBeDisabled();

  const code = page.getByLabelText('輸入驗證碼');
  const check = page.getByRole('button', { name: '確認' });
  await expect.element(check).toBeDisabled();
  await code.fill('12345');
  await check.click();
  await expect.element(page.getByText('不正確')).toBeVisible();
  await code.fill('123456');
  await check.click();
  await expect.poll(() => onVerified.mock.calls).toHaveLength(1);
});
