import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useClipboard } from '../platform/platform-context';
import { createCopyMarks, type CopyMarks } from './copy-marks';

/** Copies texts for the buttons of one component. Each says for a moment that this has worked. */
export function useCopy(shownForMs?: number): Pick<CopyMarks, 'copy' | 'justCopied'> {
  const clipboard = useClipboard();
  const [marks] = useState(() => createCopyMarks(clipboard, shownForMs));
  const copied = useStore(marks.store, (state) => state.copied);
  useEffect(() => marks.dispose, [marks]);
  return { copy: marks.copy, justCopied: (which = 'it') => copied === which };
}
