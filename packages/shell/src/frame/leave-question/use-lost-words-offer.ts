import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { offerLostWords } from '@velmora/core/workspace/lost-words';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { useContext, useEffect } from 'react';
import type { ToastService } from '../../services/services';

/** If a form with typed text was closed without asking the person, offers them the text. */
export function useLostWordsOffer(toasts: ToastService): void {
  const { clipboard } = useContext(PlatformContext);
  useEffect(() => {
    if (!clipboard) return;
    return pageUnsavedWork.onLostWords((words) =>
      offerLostWords(toasts, clipboard, {
        title: '你正在寫的內容還沒儲存，它的表單就關閉了',
        reason: '可能有人刪除了它、你已經不能修改，或下一個畫面這時才打開。',
        words,
        copyLabel: '複製內容',
      }),
    );
  }, [toasts, clipboard]);
}
