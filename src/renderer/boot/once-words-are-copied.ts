import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Leave } from '@velmora/core/workspace/unsaved-work';
import type { ToastStoreState } from '@velmora/shell/frame/toast/toast-store';
import type { StoreApi } from 'zustand/vanilla';
import type { WordsOfAllWindows } from './words-of-all-windows';

/** A toast that was closed without a decision comes back after this long. */
const REMIND_EVERY_MS = 60_000;

export type ShellToasts = Pick<StoreApi<ToastStoreState>, 'getState'>;

/**
 * Settles when the shell may go from the screen although the person did not ask for it: at once if nothing is lost, else
 * when they have copied their words and say so. `reason` tells why the program cannot go on.
 */
export async function onceWordsAreCopied(
  toasts: ShellToasts | null,
  leave: Leave,
  reason: string,
  timers: Pick<Timers, 'every'> = systemTimers,
): Promise<void> {
  if (!toasts) return;
  const ask = () =>
    new Promise<true>((resolve) => {
      const show = () => {
        const { messages, show: showToast } = toasts.getState();
        if (messages.some(({ title }) => title === reason)) return;
        showToast({
          title: reason,
          description: '還有內容沒有存起來。請先複製下來，再按「繼續」。',
          tone: 'warning',
          persistent: true,
          action: { label: '繼續', run: goOn },
        });
      };
      const stopReminding = timers.every(REMIND_EVERY_MS, show);
      function goOn(): void {
        stopReminding();
        resolve(true);
      }
      show();
    });
  await pageUnsavedWork.mayLeave(leave, { ask });
}

const SIGN_IN_ENDED = '登入已經結束，需要重新登入';
/** The other windows have mostly nothing to copy. */
const SAY_IT_WAITS_AFTER_MS = 1_500;

/** The end of a sign-in closes all other windows, so it waits for the words in each of them. */
export async function wordsOfOthersAreCopied(
  toasts: ShellToasts | null,
  words: Pick<WordsOfAllWindows, 'tellOthers' | 'areCopied'>,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<void> {
  const stopWaiting = timers.after(SAY_IT_WAITS_AFTER_MS, () =>
    toasts?.getState().show({
      title: SIGN_IN_ENDED,
      description: '另一個視窗還有內容沒有存起來。請先到那個視窗複製。',
      tone: 'warning',
      persistent: true,
    }),
  );
  words.tellOthers();
  await words.areCopied();
  stopWaiting();
}

/** The same where the site has ended the sign-in, and nobody was asked about the words in this window either. */
export async function wordsOfAllWindowsAreCopied(
  toasts: ShellToasts | null,
  words: Pick<WordsOfAllWindows, 'tellOthers' | 'areCopied'>,
): Promise<void> {
  words.tellOthers();
  await onceWordsAreCopied(toasts, 'sign-out', SIGN_IN_ENDED);
  await wordsOfOthersAreCopied(toasts, words);
}
