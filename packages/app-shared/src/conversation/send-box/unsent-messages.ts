import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * A message that the site did not save. It stays in its list until it is sent again or taken back into the send box.
 */
export interface UnsentMessage {
  /** The place of the send box from which it was sent. */
  place: string;
  /** It has a `clientId` only if the site may have saved it. */
  message: ChatSend;
  reason: string;
  sentAt: string;
  /** True if the person sent it again and has done nothing since. Its place in the list may be out of view. */
  isAwaited?: boolean;
  onRemoved?(): void;
}

/** What the send box on the screen can do for the unsent messages of its place. */
export interface UnsentMessageBox {
  canSend: boolean;
  isEmpty: boolean;
  sendAgain(unsent: UnsentMessage): void;
  takeBack(unsent: UnsentMessage): void;
  focus(): void;
}

export interface UnsentMessagesState {
  /** In the order in which they were sent. */
  messages: readonly UnsentMessage[];
  boxes: Readonly<Record<string, UnsentMessageBox | undefined>>;
  add(unsent: UnsentMessage): void;
  remove(unsent: UnsentMessage): void;
  /** The send box on the screen that has the messages of a place, also if they have moved to another one. */
  boxOf(place: string): UnsentMessageBox | undefined;
  /** Registers the box for its place. Returns the function that unregisters it. */
  showBox(place: string, box: UnsentMessageBox): () => void;
  /** Must be called when the messages of a place belong to another send box from now on. */
  move(from: string, to: string): void;
  /** Removes the message from the list, because its text is in the send box again. */
  takeBack(unsent: UnsentMessage): void;
  /**
   * Must be called for each message that is sent from a box. One that was taken back and not changed keeps its id,
   * because the site may have saved it.
   */
  withEarlierId(place: string, message: ChatSend): ChatSend;
}

export type UnsentMessages = StoreApi<UnsentMessagesState>;

/** The unsent messages of all chats. They are kept as long as the page exists. */
export function createUnsentMessages(): UnsentMessages {
  const movedTo = new Map<string, string>();
  const takenBack = new Map<string, ChatSend>();
  const placeNow = (place: string) => movedTo.get(place) ?? place;

  const store = createStore<UnsentMessagesState>()((set, get) => ({
    messages: [],
    boxes: {},
    add(unsent) {
      const messages = [...get().messages, { ...unsent, place: placeNow(unsent.place) }];
      set({ messages: messages.sort((a, b) => a.sentAt.localeCompare(b.sentAt)) });
    },
    remove({ message }) {
      const { messages } = get();
      set({ messages: messages.filter((each) => each.message !== message) });
      messages.find((each) => each.message === message)?.onRemoved?.();
    },
    boxOf: (place) => get().boxes[placeNow(place)],
    showBox(place, box) {
      set({ boxes: { ...get().boxes, [place]: box } });
      return () => {
        const { [place]: shown, ...boxes } = get().boxes;
        if (shown === box) set({ boxes });
      };
    },
    move(from, to) {
      movedTo.set(from, to);
      if (get().messages.some(({ place }) => place === from))
        set({
          messages: get().messages.map((each) => (each.place === from ? { ...each, place: to } : each)),
        });
    },
    takeBack(unsent) {
      takenBack.set(unsent.place, unsent.message);
      get().remove(unsent);
    },
    withEarlierId(place, message) {
      const earlier = takenBack.get(place);
      takenBack.delete(place);
      const { clientId } = earlier ?? {};
      return clientId && holdsSameData({ ...message, clientId }, earlier)
        ? { ...message, clientId }
        : message;
    },
  }));
  pageUnsavedWork.hold(unsentEdits(() => store.getState().messages.length > 0));
  return store;
}
