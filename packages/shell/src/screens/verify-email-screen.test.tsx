/*
 * Types one code and pastes another into the rendered screen, and checks what reaches checkCode.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { VerifyEmailScreen } from './verify-email-screen';

test('a code can be typed at once, and one that is pasted with a space is complete', async () => {
  const accept = async () => ({ success: true, message: '' });
  const checkCode = vi.fn(accept);
  const others = { onVerified() {}, onRetry() {}, onSignOut() {} };
  await render(<VerifyEmailScreen {...others} checkCode={checkCode} resendEmail={accept} />);
  // No click comes first, so this passes only if the code box has taken the focus by itself.
  await userEvent.keyboard('654321{Enter}');
  await expect.poll(() => checkCode.mock.calls).toEqual([['654321']]);

  const box = document.activeElement as HTMLInputElement;
  // The box is read-only during a check, so the paste must wait for its end.
  await expect.poll(() => box.readOnly).toBe(false);
  box.select();
  const clipboardData = new DataTransfer();
  // The paste handler strips whitespace and hyphens, which leaves 123456.
  clipboardData.setData('text/plain', ' 123 456\n');
  box.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => checkCode.mock.calls).toEqual([['654321'], ['123456']]);
});
