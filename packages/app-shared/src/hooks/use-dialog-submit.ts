import { useRefusalToast } from './use-refusal-toast';
import { useOnPage } from '@velmora/hooks/shared/use-on-page';
import { useState } from 'react';

/**
 * The request that ends a dialog. The dialog shuts only when the site took it, so a failure loses nothing that was
 * picked. The person may shut the dialog first: a failure is then told in a toast.
 */
export function useDialogSubmit(failedWords: string, onClose: () => void) {
  const [status, setStatus] = useState<'idle' | 'busy' | 'failed'>('idle');
  const isOnPage = useOnPage();
  const toast = useRefusalToast();

  async function submit(request: () => Promise<boolean>): Promise<void> {
    setStatus('busy');
    const taken = await request();
    // Once this dialog has closed, `onClose` would shut another one that was opened since.
    if (!isOnPage()) toast(taken ? null : failedWords);
    else if (taken) onClose();
    else setStatus('failed');
  }

  return { busy: status === 'busy', failure: status === 'failed' ? failedWords : null, submit };
}
