import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { Button } from '@velmora/ui/button/button';
import { StartScreen } from './start-screen';

export interface VerifyEmailScreenProps {
  checkCode(code: string): Promise<VerificationResult>;
  resendEmail(): Promise<VerificationResult>;
  onVerified(result: VerificationResult): void;
  /** For a person who followed the link of the email instead. */
  onRetry(): void;
  onSignOut(): void;
}

export function VerifyEmailScreen({ onRetry, onSignOut }: VerifyEmailScreenProps) {
  return (
    <StartScreen
      testId="verify-email-screen"
      title="請先驗證電子郵件"
      description="請輸入驗證信中的 6 位數驗證碼。沒有收到信時，按「重新發送驗證信」。"
    >
      <Button variant="outline" onClick={onRetry}>
        重新整理
      </Button>
      <Button variant="link" onClick={onSignOut}>
        登出
      </Button>
    </StartScreen>
  );
}
