import { failedWords } from '@velmora/core/http/failure-lines';
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { useRef, useState } from 'react';

export interface CodeCheckOptions {
  check(code: string): Promise<VerificationResult>;
  /** Runs after a code that checked out. */
  onVerified(result: VerificationResult): void;
}

/** A code that the person types, and its check, one at a time. */
export function useCodeCheck({ check, onVerified }: CodeCheckOptions) {
  const [code, setCode] = useState('');
  const [isChecking, setIsChecking] = useState(false);
  const [checkMessage, setCheckMessage] = useState('');
  // A second press may come before the screen has drawn the first.
  const runs = useRef(false);

  const checkCode = async () => {
    // A Chinese input method may type digits of full width.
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
