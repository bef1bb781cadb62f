import type { Clipboard } from '@velmora/core/platform/platform-interfaces';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

export const SAYS_FOR_MS = 1500;

export interface CopyMarks {
  /** The key of the thing copied last, for a moment; else empty. */
  store: StoreApi<{ copied: string }>;
  /** Answers whether the clipboard took the text. `which` names the button among those of one component. */
  copy(text: string, which?: string): Promise<boolean>;
  justCopied(which?: string): boolean;
  /** Ends the timer, also that of a copy still under way; later copies mark again. */
  dispose(): void;
}

/** Copies texts, and says for a moment that it worked on the one button pressed last. */
export function createCopyMarks(
  clipboard: Clipboard,
  saysForMs: number = SAYS_FOR_MS,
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
      stopTimer = timers.after(saysForMs, () => store.setState({ copied: '' }));
      return true;
    },
    justCopied: (which = 'it') => store.getState().copied === which,
    dispose() {
      ended += 1;
      stopTimer();
    },
  };
}
