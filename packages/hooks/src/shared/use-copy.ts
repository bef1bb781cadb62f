import type { Clipboard } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useClipboard } from '../platform/platform-context';

const COPIED_SHOWN_MS = 1500;

/** Copies texts for the buttons of one component. Each says for a moment that this has worked. */
export function useCopy(shownForMs?: number): Pick<CopyMarks, 'copy' | 'justCopied'> {
  const clipboard = useClipboard();
  const [marks] = useState(() => createCopyMarks(clipboard, shownForMs));
  const copied = useStore(marks.store, (state) => state.copied);
  useEffect(() => marks.dispose, [marks]);
  return { copy: marks.copy, justCopied: (which = 'it') => copied === which };
}

export interface CopyMarks {
  /** The key of the button that was pressed last, for a short time. Otherwise empty. */
  store: StoreApi<{ copied: string }>;
  /** Returns whether the text was written to the clipboard. `which` identifies the button in its component. */
  copy(text: string, which?: string): Promise<boolean>;
  justCopied(which?: string): boolean;
  /** Stops the timer. Texts can still be copied after that. */
  dispose(): void;
}

/** Copies texts. The button that was pressed last says for a moment that this has worked. */
export function createCopyMarks(
  clipboard: Clipboard,
  shownForMs: number = COPIED_SHOWN_MS,
  timers: Timers = systemTimers,
): CopyMarks {
  const store = createStore(() => ({ copied: '' }));
  let ended = 0;
  let stopTimer = () => {};
  return {
    store,
    async copy(text, which = 'it') {
      const life = ended;
      if (!(await clipboard.writeText(text))) return false;
      if (life !== ended) return true;
      stopTimer();
      store.setState({ copied: which });
      stopTimer = timers.after(shownForMs, () => store.setState({ copied: '' }));
      return true;
    },
    justCopied: (which = 'it') => store.getState().copied === which,
    dispose() {
      ended += 1;
      stopTimer();
    },
  };
}
