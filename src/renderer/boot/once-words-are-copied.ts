import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Leave } from '@velmora/core/workspace/unsaved-work';
import type { ToastStoreState } from '@velmora/shell/frame/toast/toast-store';
import type { StoreApi } from 'zustand/vanilla';
import type { WordsOfAllWindows } from './words-of-all-windows';

/** If the person closes the toast without deciding, it appears again after this time. */
const REMIND_EVERY_MS = 60_000;

export type ShellToasts = Pick<StoreApi<ToastStoreState>, 'getState'>;

/**
 * Settles when the shell can be removed from the screen although the person did not ask for it. That is at once if no
 * text would be lost. Otherwise, the person must first copy their text and confirm it. `reason` tells why the program
 * cannot continue.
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
/** Waits before the message appears, because the other windows usually have no text to copy. */
const SHOW_WAITING_AFTER_MS = 1_500;

/**
 * When the site has ended the sign-in, all other windows are closed, and nobody was asked about the text in any of them.
 * So this waits until all of it is safe.
 */
export async function wordsOfAllWindowsAreCopied(
  toasts: ShellToasts | null,
  words: Pick<WordsOfAllWindows, 'tellOthers' | 'confirmCopied'>,
  timers: Pick<Timers, 'after'> = systemTimers,
): Promise<void> {
  words.tellOthers();
  await onceWordsAreCopied(toasts, 'sign-out', SIGN_IN_ENDED);
  const stopWaiting = timers.after(SHOW_WAITING_AFTER_MS, () =>
    toasts?.getState().show({
      title: SIGN_IN_ENDED,
      description: '另一個視窗還有內容沒有存起來。請先到那個視窗複製。',
      tone: 'warning',
      persistent: true,
    }),
  );
  await words.confirmCopied();
  stopWaiting();
}
