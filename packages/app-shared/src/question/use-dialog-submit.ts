import { failedWords } from '@velmora/core/http/failure-lines';
import { useRefusalToast } from '../toast/use-refusal-toast';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useState } from 'react';

/**
 * Sends the last request of a dialog. It must reject on a failure. The dialog closes only if the request succeeded, so
 * that a failure loses no input. If the person closes the dialog earlier, a failure is shown in a toast. `busy` is the
 * `saving` of the `ModalShell`.
 */
export function useDialogSubmit(failed: string, onClose: () => void) {
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const isMounted = useIsMounted();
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
    // If this dialog is already closed, `onClose` would close another one that was opened since.
    if (!isMounted()) return toast(words);
    if (words === null) return onClose();
    setBusy(false);
    setFailure(words);
  }

  return { busy, failure, submit };
}
