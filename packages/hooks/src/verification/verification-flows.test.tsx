/*
 * Runs the verification hooks in a rendered component with mocked requests, and checks what they
 * show and how often they ask the site. State changes are wrapped in `act`, and `result.current`
 * is read again after each one, because an older result still holds the values of its own render.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { markOutcomeUnknown } from '@velmora/core/http/request-failures';
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useEmailCodeCheck, useResendVerificationEmail } from './use-email-verification';
import { usePhoneVerification } from './use-phone-verification';

const answer = (success: boolean, message: string) => async (): Promise<VerificationResult> => ({
  success,
  message,
});

test('a code is checked once, and an error message explains what is wrong', async () => {
  const check = vi.fn(answer(false, '驗證碼不正確'));
  const onVerified = vi.fn();
  const { result, act } = await renderHook(() => useEmailCodeCheck({ check, onVerified }));
  // The code is still empty, so the hook returns before it calls `check`.
  await act(() => result.current.check());
  expect(check).not.toHaveBeenCalled();

  await act(() => result.current.setCode(' 123456 '));
  // Both calls come from the same render, where `isChecking` is still false. The ref stops the
  // second one, and the spaces around the code are trimmed.
  await act(() => Promise.all([result.current.check(), result.current.check()]));
  expect(check.mock.calls).toEqual([['123456']]);
  expect(result.current).toMatchObject({ isChecking: false, checkMessage: '驗證碼不正確' });

  // This error carries no words of the site, so the hook falls back to its own message.
  check.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await act(() => result.current.check());
  expect(result.current.checkMessage).toBe('驗證失敗，請稍後再試');

  check.mockImplementationOnce(answer(true, '好了'));
  await act(() => result.current.check());
  expect(onVerified.mock.calls).toEqual([[{ success: true, message: '好了' }]]);
  expect(result.current.checkMessage).toBe('');
});

test('a double click sends the verification email only once, and it can be sent again afterwards', async () => {
  const send = vi.fn(answer(true, '已寄出'));
  const { result, act } = await renderHook(() => useResendVerificationEmail(send));
  await act(() => Promise.all([result.current.resend(), result.current.resend()]));
  expect(send).toHaveBeenCalledOnce();
  expect(result.current).toMatchObject({ isSending: false, message: '已寄出', failed: false });

  // The rejection also has to release the ref and `isSending`, or the button would stay blocked.
  send.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await act(() => result.current.resend());
  expect(result.current).toMatchObject({ message: '發送失敗，請稍後再試', failed: true });
});

test('a phone code that got no response can be typed, because it may have arrived, and another one requested', async () => {
  const send = vi.fn(async (): Promise<VerificationResult> => {
    throw markOutcomeUnknown(new TypeError('Failed to fetch'));
  });
  const options = { phone: '+886912345678', send, check: answer(true, ''), onVerified: () => {} };
  const { result, act } = await renderHook(() => usePhoneVerification(options));
  await act(() => result.current.send());
  // `run` returns null here: the input for the code appears, but the countdown does not begin, so
  // another code can be requested at once.
  expect(result.current).toMatchObject({
    sendMessage: NO_RESPONSE_WORDS,
    hasSent: true,
    resendSecondsLeft: 0,
  });
});

test('after a phone code was sent, the next one can be requested after a minute', async () => {
  const timers = createHandTimers();
  const send = vi.fn(answer(true, '已發送'));
  const onVerified = vi.fn();
  const { result, act } = await renderHook(() =>
    usePhoneVerification({ phone: '+85291234567', send, check: answer(true, ''), onVerified, timers }),
  );
  // A refusal returns false, so neither the code input nor the countdown appears.
  send.mockImplementationOnce(answer(false, '號碼不正確'));
  await act(() => result.current.send());
  expect(result.current).toMatchObject({ sendFailed: true, hasSent: false, resendSecondsLeft: 0 });

  await act(() => result.current.setLocalNumber('0912-345'));
  await act(() => result.current.send());
  // The country code +852 comes from the saved phone. The leading 0 and the hyphen of "0912-345"
  // are dropped.
  expect(send).toHaveBeenLastCalledWith('+852912345');
  expect(result.current).toMatchObject({ sendFailed: false, hasSent: true, resendSecondsLeft: 60 });
  await act(() => result.current.send());
  // The refused request and the successful one make two. The third press falls into the countdown.
  expect(send).toHaveBeenCalledTimes(2);

  // Each second needs its own `act`, because the next timer is set by an effect after the render.
  // The 61st pass shows that the countdown stops at 0.
  for (let second = 0; second < 61; second++) await act(() => timers.pass(1000));
  expect(result.current.resendSecondsLeft).toBe(0);
  await act(() => result.current.send());
  expect(send).toHaveBeenCalledTimes(3);

  await act(() => result.current.setCode('1'));
  await act(() => result.current.check());
  // The phone hook calls `onVerified` without the result, unlike the email hook.
  expect(onVerified.mock.calls).toEqual([[]]);
});
