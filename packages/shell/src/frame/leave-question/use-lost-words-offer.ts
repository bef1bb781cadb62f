import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { offerLostWords } from '@velmora/core/workspace/lost-words';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { useContext, useEffect } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import type { ToastStoreState } from '../toast/toast-store';

/**
 * If a form with typed text was closed without asking the person, offers them the text in a toast. The toasts disappear
 * with the page, so the person is asked before that.
 */
export function useLostWordsOffer(toasts: StoreApi<ToastStoreState>): void {
  const { clipboard } = useContext(PlatformContext);
  useEffect(() => {
    if (!clipboard) return;
    return pageUnsavedWork.onLostWords((words, refusal) =>
      offerLostWords(toasts.getState(), clipboard, {
        title: refusal ?? '你正在寫的內容還沒儲存，它的表單就關閉了',
        ...(!refusal && { reason: '可能有人刪除了它、你已經不能修改，或下一個畫面這時才打開。' }),
        words,
        copyLabel: '複製內容',
      }),
    );
  }, [toasts, clipboard]);
  useEffect(() => {
    const holdsWords = () => toasts.getState().messages.some((message) => message.holdsWords);
    return pageUnsavedWork.hold(unsentEdits(holdsWords));
  }, [toasts]);
}
