import { isWordUnderWay, onWordEnd } from '@velmora/core/web/keyboard/word-under-way';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useContext, useEffect, useState } from 'react';
import { createUnsentMessages, type UnsentMessage, type UnsentMessageBox } from './unsent-messages';

const unsentOfPage = oncePerPage(createUnsentMessages);

/**
 * Returns what a failed send calls. The person may have moved on by then, so the message is kept for the page's
 * life, and a toast says where it is.
 */
export function useUnsentReturn(
  place: string,
  box: Omit<UnsentMessageBox, 'isBusy'>,
): (message: UnsentMessage) => void {
  const page = useContext(PageServicesContext);
  const toast = useWorkspaceServices()?.toast;
  const [unsent] = useState(() => (page ? unsentOfPage(page) : createUnsentMessages()));
  const latestBox = useLatest(box);

  useEffect(() => {
    const leave = unsent.receive(place, {
      putBack: (message) => latestBox.read().putBack(message),
      takeOut: (message) => latestBox.read().takeOut(message),
      isBusy: isWordUnderWay,
    });
    const unsubscribe = onWordEnd(() => unsent.deliver(place));
    return () => {
      leave();
      unsubscribe();
    };
  }, [unsent, place, latestBox]);

  return (message) => {
    if (unsent.handBack(place, message)) return;
    toast?.show({ title: message.reason, description: '內容已放回原對話的輸入框。', tone: 'warning' });
  };
}
