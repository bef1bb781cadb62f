import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import {
  useEmailCodeCheck,
  useResendVerificationEmail,
} from '@velmora/hooks/verification/use-email-verification';
import { Button } from '@velmora/ui/button/button';
import { VerificationCodeForm } from './verification-code-form';
import { VerificationMessage } from './verification-message';
import { VerificationScreen } from './verification-screen';

export interface VerifyEmailScreenProps {
  checkCode(code: string): Promise<VerificationResult>;
  resendEmail(): Promise<VerificationResult>;
  onVerified(result: VerificationResult): void;
  /** For a person who has clicked the link in the email instead of typing the code. */
  onRetry(): void;
  onSignOut(): void;
}

/** Does not claim that an email was sent, because the one of the registration may have been refused. */
export function VerifyEmailScreen(props: VerifyEmailScreenProps) {
  const { checkCode, resendEmail, onVerified, onRetry, onSignOut } = props;
  const codeCheck = useEmailCodeCheck({ check: checkCode, onVerified });
  const { isSending, message, failed, resend } = useResendVerificationEmail(resendEmail);
  return (
    <VerificationScreen
      testId="verify-email-screen"
      title="請先驗證電子郵件"
      description="請輸入驗證信中的 6 位數驗證碼。沒有收到信時，按「重新發送驗證信」。"
      onSignOut={onSignOut}
    >
      <VerificationCodeForm {...codeCheck} autoFocus />
      <Button variant="outline" className="w-full" disabled={isSending} onClick={() => void resend()}>
        {isSending ? '發送中…' : '重新發送驗證信'}
      </Button>
      <VerificationMessage message={message} failed={failed} />
      <Button variant="outline" className="w-full" onClick={onRetry}>
        重新整理
      </Button>
    </VerificationScreen>
  );
}
