/*
 * Turns the state of the device troubles into lasting warning toasts. Each change runs `follow`,
 * which hands both troubles to `show`, and `show` compares them with what is on screen.
 */
import type { ToastStoreState } from '@velmora/shell/frame/toast/toast-store';
import type { DeviceTroublesStore } from '@velmora/sync/local-workspace-store/device-troubles';
import type { StoreApi } from 'zustand/vanilla';

/** Shows why this computer gets no new rows, for as long as that is the case. */
export function tellOfDeviceTroubles(
  troubles: DeviceTroublesStore,
  toasts: Pick<StoreApi<ToastStoreState>, 'getState'>,
): void {
  const shown = new Map<string, { description: string; removeToast(): void }>();
  const show = (title: string, description: string | null) => {
    // Compares the words, not the raw values: a later `storageFailedAt` gives the same text and
    // leaves the toast alone.
    if (shown.get(title)?.description === description) return;
    shown.get(title)?.removeToast();
    shown.delete(title);
    if (description === null) return;
    const removeToast = toasts.getState().show({ title, description, tone: 'warning', persistent: true });
    shown.set(title, { description, removeToast });
  };

  const follow = () => {
    const { storageFailedAt, clockIsFastBy } = troubles.getState();
    show(
      '這台電腦存不下新資料',
      storageFailedAt === null ? null : '磁碟可能滿了，新訊息暫時不會出現。清出空間後會自動恢復。',
    );
    show(
      '這台電腦的時鐘不準',
      clockIsFastBy === null
        ? null
        : `時鐘快了大約 ${timeSpanWords(clockIsFastBy)}，所以收不到新訊息。校正時間後會自動恢復。`,
    );
  };
  // A subscription only hears later changes, so troubles that already exist are shown here.
  follow();
  troubles.subscribe(follow);
}

function timeSpanWords(ms: number): string {
  // 150 minutes become 3 hours, since 2.5 rounds up; from 48 hours on, days are used.
  const minutes = Math.round(ms / 60_000);
  if (minutes < 120) return `${minutes} 分鐘`;
  const hours = Math.round(minutes / 60);
  return hours < 48 ? `${hours} 小時` : `${Math.round(hours / 24)} 天`;
}
