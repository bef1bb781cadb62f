import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { combinePhone, splitPhone } from '@velmora/core/verification/phone-number';
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { useEffect, useState } from 'react';
import { useCodeCheck } from './use-code-check';
import { useVerificationSend } from './use-verification-send';

const RESEND_AFTER_SECONDS = 60;

export interface PhoneVerificationOptions {
  /** The saved phone number of the person. */
  phone: string | null;
  send(phone: string): Promise<VerificationResult>;
  check(code: string): Promise<VerificationResult>;
  onVerified(): void;
  timers?: Timers;
}

/** The input for a phone number in two parts, the sending of a code, and its verification. */
export function usePhoneVerification(options: PhoneVerificationOptions) {
  const { phone, send, check, onVerified, timers = systemTimers } = options;
  const [countryCode, setCountryCode] = useState(() => splitPhone(phone).countryCode);
  const [localNumber, setLocalNumber] = useState(() => splitPhone(phone).localNumber);
  const [hasSent, setHasSent] = useState(false);
  const [resendSecondsLeft, setResendSecondsLeft] = useState(0);
  const sending = useVerificationSend();
  const codeCheck = useCodeCheck({ check, onVerified: () => onVerified() });

  useEffect(() => {
    if (resendSecondsLeft === 0) return;
    return timers.after(1000, () => setResendSecondsLeft(resendSecondsLeft - 1));
  }, [resendSecondsLeft, timers]);

  const sendCode = async () => {
    if (resendSecondsLeft > 0 || localNumber.trim() === '') return;
    const isSent = await sending.run(() => send(combinePhone(countryCode, localNumber)));
    if (isSent === false) return;
    // Without a response the code may have arrived all the same, and the person needs the input for it.
    setHasSent(true);
    if (isSent) setResendSecondsLeft(RESEND_AFTER_SECONDS);
  };

  return {
    countryCode,
    setCountryCode,
    localNumber,
    setLocalNumber,
    hasSent,
    isSending: sending.isSending,
    sendMessage: sending.message,
    sendFailed: sending.failed,
    resendSecondsLeft,
    send: sendCode,
    ...codeCheck,
  };
}
