import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useClipboard } from '../platform/platform-context';
import { createCopyMarks, type CopyMarks } from './copy-marks';

/** Copies for the buttons of one component, each of which says for a moment that it worked. */
export function useCopy(saysForMs?: number): Pick<CopyMarks, 'copy' | 'justCopied'> {
  const clipboard = useClipboard();
  const [marks] = useState(() => createCopyMarks(clipboard, saysForMs));
  const copied = useStore(marks.store, (state) => state.copied);
  useEffect(() => marks.dispose, [marks]);
  return { copy: marks.copy, justCopied: (which = 'it') => copied === which };
}
