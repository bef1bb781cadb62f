import { failedWords } from '@velmora/core/http/failure-lines';
import { useRefusalToast } from '../toast/use-refusal-toast';
import { useOnPage } from '@velmora/hooks/shared/use-on-page';
import { useState } from 'react';

/**
 * The request that ends a dialog, which rejects on a failure. The dialog shuts only when the site took it, so a failure loses nothing that was
 * picked. The person may shut the dialog first: a failure is then told in a toast.
 */
export function useDialogSubmit(failed: string, onClose: () => void) {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const isOnPage = useOnPage();
  const toast = useRefusalToast();

  async function submit(request: () => Promise<unknown>): Promise<void> {
    setBusy(true);
    setFailure(null);
    const words = await request().then(
      () => null,
      (error: unknown) => {
        console.error(failed, error);
        return failedWords(error, failed);
      },
    );
    // Once this dialog has closed, `onClose` would shut another one that was opened since.
    if (!isOnPage()) return toast(words);
    if (words === null) return onClose();
    setBusy(false);
    setFailure(words);
  }

  return { busy, failure, submit };
}
