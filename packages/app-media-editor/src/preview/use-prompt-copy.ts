import { logError } from '@velmora/core/http/log-error';
import { useCopy } from '@velmora/hooks/shared/use-copy';

const COPIED_SHOWN_MS = 2000;

/** `copied` is true for a moment after the prompt was copied. */
export function usePromptCopy(prompt: string): { copied: boolean; copy(): Promise<void> } {
  const { copy, justCopied } = useCopy(COPIED_SHOWN_MS);
  return {
    copied: justCopied(),
    async copy() {
      if (prompt && !(await copy(prompt))) logError('Failed to copy: the clipboard refused the prompt.');
    },
  };
}
