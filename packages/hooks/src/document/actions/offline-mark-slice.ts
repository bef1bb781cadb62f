/*
 * Keeps the offline mark of one page in the store and shows a press before the mark is written.
 * The first read and each toggle take a turn at the same gate, so an answer that comes after a
 * newer press leaves the shown value alone. A refused write flips the value back and tells the
 * person why.
 */
import { KeptMarkLimitReached } from '@velmora/sync/document/kept-pages-of';
import { earlyIds } from '@velmora/core/http/early-ids';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { LONG_TOAST_MS, type Notify } from './page-notice';
import type { Slice } from './slice';

export interface OfflineMarks {
  isMarked(pageId: string): Promise<boolean>;
  setMarked(pageId: string, marked: boolean): Promise<unknown>;
}

export interface OfflineMarkSlice {
  keptOffline: boolean;
  toggleKeptOffline(): Promise<void>;
}

const LIMIT_REACHED = '這台裝置已經有 200 個離線可用的頁面，請先取消其他頁面的離線可用。';

export const createOfflineMarkSlice =
  ({
    pageId,
    marks,
    notify,
  }: {
    pageId: string;
    marks: OfflineMarks;
    notify: Notify;
  }): Slice<OfflineMarkSlice> =>
  (set, get) => {
    const changes = createLatestGate();
    const isUntouched = changes.begin();
    marks.isMarked(pageId).then(
      (keptOffline) => isUntouched() && set({ keptOffline }),
      () => {},
    );

    return {
      keptOffline: false,

      async toggleKeptOffline() {
        const isNewest = changes.begin();
        const next = !get().keptOffline;
        set({ keptOffline: next });
        try {
          await marks.setMarked(await earlyIds.whenCreated(pageId), next);
          notify(next ? '已設為離線可用' : '已取消離線可用');
        } catch (error) {
          // After two quick presses, false to true to false, a failure of the first must not touch
          // the value, which then belongs to the second.
          if (isNewest()) set({ keptOffline: !next });
          if (error instanceof KeptMarkLimitReached) return notify(LIMIT_REACHED, LONG_TOAST_MS);
          console.warn('[document] the 離線可用 mark was not written:', error);
          notify('無法變更離線可用');
        }
      },
    };
  };
