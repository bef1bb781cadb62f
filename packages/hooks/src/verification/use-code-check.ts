import { failedWords } from '@velmora/core/http/failure-lines';
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { useRef, useState } from 'react';

export interface CodeCheckOptions {
  check(code: string): Promise<VerificationResult>;
  /** Called when the code was correct. */
  onVerified(result: VerificationResult): void;
}

/** The input for a code and its verification. Only one request runs at a time. */
export function useCodeCheck({ check, onVerified }: CodeCheckOptions) {
  const [code, setCode] = useState('');
  const [isChecking, setIsChecking] = useState(false);
  const [checkMessage, setCheckMessage] = useState('');
  // A second press may come before the component was drawn again.
  const runs = useRef(false);

  const checkCode = async () => {
    // Chinese input methods may type full-width digits.
    const typed = code.normalize('NFKC').trim();
    if (runs.current || typed === '') return;
    runs.current = true;
    setIsChecking(true);
    setCheckMessage('');

    const result = await check(typed).catch((error: unknown) => ({
      success: false,
      message: failedWords(error, '驗證失敗，請稍後再試'),
    }));
    runs.current = false;
    setIsChecking(false);
    if (result.success) onVerified(result);
    else setCheckMessage(result.message);
  };

  return { code, setCode, isChecking, checkMessage, check: checkCode };
}
