/*
 * Gives the email steps their own hooks: the code check passes straight through, and the resend
 * binds `resendEmail` to the shared `run`, which ignores a press while a request is running.
 */
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { useCodeCheck, type CodeCheckOptions } from './use-code-check';
import { useVerificationSend } from './use-verification-send';

/** The input for the code in the verification email. */
export const useEmailCodeCheck = (options: CodeCheckOptions) => useCodeCheck(options);

export function useResendVerificationEmail(resendEmail: () => Promise<VerificationResult>) {
  const { isSending, message, failed, run } = useVerificationSend();
  return { isSending, message, failed, resend: () => run(resendEmail) };
}
