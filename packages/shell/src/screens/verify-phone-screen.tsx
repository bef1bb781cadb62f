import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { Button } from '@velmora/ui/button/button';
import { StartScreen } from './start-screen';

export interface VerifyPhoneScreenProps {
  /** Takes the number in E.164 form. */
  sendCode(phone: string): Promise<VerificationResult>;
  checkCode(code: string): Promise<VerificationResult>;
  onVerified(): void;
  onSignOut(): void;
}

export function VerifyPhoneScreen({ onSignOut }: VerifyPhoneScreenProps) {
  return (
    <StartScreen testId="verify-phone-screen" title="請先驗證手機" description="以手機簡訊驗證你的身分。">
      <Button variant="link" onClick={onSignOut}>
        登出
      </Button>
    </StartScreen>
  );
}
