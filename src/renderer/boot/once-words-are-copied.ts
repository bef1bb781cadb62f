import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import type { Leave } from '@velmora/core/workspace/unsaved-work';
import type { ToastStoreState } from '@velmora/shell/frame/toast/toast-store';
import type { StoreApi } from 'zustand/vanilla';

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
