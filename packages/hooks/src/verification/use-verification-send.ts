import { failedWords } from '@velmora/core/http/failure-lines';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import type { VerificationResult } from '@velmora/core/verification/verification-requests';
import { useRef, useState } from 'react';

/** Asks the site to send a link or a code. Only one request runs at a time. */
export function useVerificationSend() {
  const [isSending, setIsSending] = useState(false);
  const [message, setMessage] = useState('');
  const [failed, setFailed] = useState(false);
  // A second press may come before the component was drawn again.
  const runs = useRef(false);

  /** Returns whether the site has sent it, or null if nobody knows. */
  const run = async (send: () => Promise<VerificationResult>): Promise<boolean | null> => {
    if (runs.current) return false;
    runs.current = true;
    setIsSending(true);
    setMessage('');
    setFailed(false);

    let isUnsure = false;
    const result = await send().catch((error: unknown) => {
      isUnsure = mayHaveBeenDone(error);
      return { success: false, message: failedWords(error, '發送失敗，請稍後再試') };
    });
    runs.current = false;
    setIsSending(false);
    setMessage(result.message);
    setFailed(!result.success);
    return isUnsure ? null : result.success;
  };

  return { isSending, message, failed, run };
}
