import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import { isComposing, onCompositionEnd } from '@velmora/core/web/keyboard/word-composition';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useContext, useEffect, useState } from 'react';
import { useStore, type StoreApi } from 'zustand';
import type { TextOwner } from './lost-places';
import {
  createUnsentMessages,
  type UnsentMark,
  type UnsentMessage,
  type UnsentMessageBox,
  type UnsentMessages,
} from './unsent-messages';
import { useLostPlaceOffer } from './use-lost-place-offer';

const unsentOfPage = oncePerPage(createUnsentMessages);

function useUnsentMessages(): UnsentMessages {
  const page = useContext(PageServicesContext);
  const [unsent] = useState(() => (page ? unsentOfPage(page) : createUnsentMessages()));
  return unsent;
}

/** Returns a mark if a message of the conversation has failed, and was neither sent again nor removed. */
export function useUnsentMark(conversationId: string): UnsentMark | undefined {
  return useStore(useUnsentMessages().marks, (marks) => marks.get(conversationId));
}

export interface UnsentReturn {
  /** Called if the site did not accept the message. */
  onUnsent(message: UnsentMessage): Promise<void>;
  /** Called if the site accepted the message, but the customer's platform did not. */
  onUndelivered(): void;
  /** Returns the message that is back in the box, if the site may have saved it. */
  readUnsure(): ChatSend | undefined;
  /** Called when the box was emptied. */
  onEmptied(): void;
}

export interface UnsentReturnParts {
  keptPlace: string | null;
  kept: StoreApi<string>;
  /** Whether the text of the box is being scheduled. The box is emptied after that, so nothing may be put back before. */
  delivery: StoreApi<boolean>;
  owner: TextOwner | null;
}

/**
 * Returns the functions to call when a send has failed. The person may have left by then, so the message is kept as
 * long as the page exists, and a toast says where it is.
 */
export function useUnsentReturn(
  place: string,
  { keptPlace, kept, delivery, owner }: UnsentReturnParts,
  box: Omit<UnsentMessageBox, 'isBusy'>,
): UnsentReturn {
  const toast = useWorkspaceServices()?.toast;
  const unsent = useUnsentMessages();
  const latestBox = useLatest(box);
  const offerIfGone = useLostPlaceOffer(keptPlace, owner, {
    readWords: () => [unsent.wordsFor(place), kept.getState()].filter(Boolean).join('\n'),
    dropWords() {
      unsent.drop(place);
      kept.setState('');
    },
  });

  useEffect(() => {
    const leave = unsent.receive(place, {
      putBack: (message) => latestBox.read().putBack(message),
      takeOut: (message) => latestBox.read().takeOut(message),
      isBusy: () => isComposing() || delivery.getState(),
    });
    const unsubscribe = onCompositionEnd(() => unsent.deliver(place));
    return () => {
      leave();
      unsubscribe();
    };
  }, [unsent, place, delivery, latestBox]);

  const delivering = useStore(delivery);
  useEffect(() => {
    if (!delivering) unsent.deliver(place);
  }, [unsent, place, delivering]);

  return {
    readUnsure: () => unsent.unsureIn(place),
    onEmptied: () => unsent.settle(place),
    async onUnsent(message) {
      if (unsent.handBack(place, message) || (await offerIfGone())) return;
      toast?.show({ title: message.reason, description: '內容已放回原對話的輸入框。', tone: 'warning' });
    },
    onUndelivered() {
      if (unsent.isOnScreen(place)) return;
      toast?.show({
        title: '訊息沒有送達客戶',
        description: '對方的平台沒有收下，原對話裡標著「傳送失敗」。',
        tone: 'warning',
      });
    },
  };
}
