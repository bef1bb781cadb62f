import type { PickedUploads } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useContext, useEffect, useState } from 'react';
import { useStore, type StoreApi } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import type { TextOwner } from './lost-places';
import {
  createUnsentMessages,
  type UnsentMessage,
  type UnsentMessageBox,
  type UnsentMessages,
} from './unsent-messages';
import { useLostPlaceOffer } from './use-lost-place-offer';

const unsentOfPage = oncePerPage(createUnsentMessages);

export function useUnsentMessages(): UnsentMessages {
  const page = useContext(PageServicesContext);
  const [unsent] = useState(() => (page ? unsentOfPage(page) : createUnsentMessages()));
  return unsent;
}

/** The unsent messages of one send box, in the order in which they were sent. */
export function useUnsentIn(place: string | undefined): readonly UnsentMessage[] {
  return useStore(
    useUnsentMessages(),
    useShallow(({ messages }) => messages.filter((unsent) => unsent.place === place)),
  );
}

/** What is offered for copying: the text of a message, or the names of its attachments if it has none. */
const wordsOf = (content: string, attached: readonly { name: string }[] = []) =>
  content.trim() === '' ? attached.map(({ name }) => name).join('、') : content;

export interface UnsentReportParts {
  keptPlace: string | null;
  kept: StoreApi<string>;
  uploads: PickedUploads;
  owner: TextOwner | null;
}

export type UnsentReport = ReturnType<typeof useUnsentReport>;

/**
 * Connects a send box with the unsent messages of its place, which are shown in the list. If the person has left by the
 * time a message fails, a toast says where it is.
 */
export function useUnsentReport(
  place: string,
  { keptPlace, kept, uploads, owner }: UnsentReportParts,
  { canSend, isEmpty, ...acts }: UnsentMessageBox,
) {
  const toast = useWorkspaceServices()?.toast;
  const unsent = useUnsentMessages();
  const latest = useLatest(acts);
  const unsentHere = () => unsent.getState().messages.filter((each) => each.place === place);
  const offerIfGone = useLostPlaceOffer(keptPlace, owner, {
    readWords: () =>
      [
        ...unsentHere().map(({ message }) => wordsOf(message.content, message.assets)),
        wordsOf(kept.getState(), uploads.getState().items),
      ]
        .filter(Boolean)
        .join('\n'),
    dropWords() {
      unsentHere().forEach(unsent.getState().remove);
      kept.setState('');
      const { items, remove } = uploads.getState();
      for (const { key } of items) remove(key);
    },
  });

  useEffect(
    () =>
      unsent.getState().showBox(place, {
        canSend,
        isEmpty,
        sendAgain: (message) => latest.read().sendAgain(message),
        takeBack: (message) => latest.read().takeBack(message),
        focus: () => latest.read().focus(),
      }),
    [unsent, place, canSend, isEmpty, latest],
  );

  const boxOnScreen = () => unsent.getState().boxOf(place);
  return {
    unsent,
    /**
     * Called if the site did not save the message. `returns` tells whether it goes back into the box if that is empty.
     */
    async onUnsent(message: UnsentMessage, returns = false): Promise<void> {
      const box = boxOnScreen();
      if (returns && box?.isEmpty) {
        box.takeBack(message);
        toast?.show({ title: message.reason, tone: 'warning' });
        return;
      }
      unsent.getState().add(message);
      if (box || (await offerIfGone())) return;
      toast?.show({
        title: message.reason,
        description: '訊息還在原對話裡，可以從那裡再送一次。',
        tone: 'warning',
      });
    },
    /** Called if the site saved the message, but the customer's platform did not take it. */
    onUndelivered() {
      if (boxOnScreen()) return;
      toast?.show({
        title: '訊息沒有送達客戶',
        description: '對方的平台沒有收下，原對話裡標著「傳送失敗」。',
        tone: 'warning',
      });
    },
  };
}
