import type { ChatSend, FailedSend } from '@velmora/core/conversation/send-box/chat-send';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import type { PickedItem } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The content of a send box that was emptied by a send that failed later. */
export interface UnsentMessage extends Pick<FailedSend, 'onTurnedUp'> {
  words: string;
  items: readonly PickedItem[];
  reason: string;
  /** The message as it was sent, with its id, if the site may have saved it. */
  unsure?: ChatSend;
  /** Set only if the text was to replace an earlier message. */
  replacesMessageId?: string;
  /** The conversation of the message, if it exists by now. */
  conversationId?: string | null;
}

/** A send box on the screen. */
export interface UnsentMessageBox {
  putBack(message: UnsentMessage): void;
  /** Removes the message from the box again, because it was sent after all. */
  takeOut(message: UnsentMessage): void;
  /** Whether the text of the box must not be changed right now. */
  isBusy(): boolean;
}

export interface UnsentMessages {
  /** Returns false if no box of that place is on the screen. The message is then kept for the next one. */
  handBack(place: string, message: UnsentMessage): boolean;
  /** Registers the box for its place. Returns the function that unregisters it. */
  receive(place: string, box: UnsentMessageBox): () => void;
  /** Returns the text of the messages that wait for the box of the place. */
  wordsFor(place: string): string;
  /** Removes the messages that wait for the box of the place. */
  drop(place: string): void;
  /** Must be called when a box is no longer busy. */
  deliver(place: string): void;
  isOnScreen(place: string): boolean;
  /** Returns the message that is back in the box of the place, if the site may have saved it. */
  unsureIn(place: string): ChatSend | undefined;
  /** Must be called when the returned messages were sent or removed. */
  settle(place: string): void;
  /** What the list shows for a conversation with a failed message that was neither sent again nor removed. */
  marks: StoreApi<ReadonlyMap<string, UnsentMark>>;
}

export interface UnsentMark {
  /** 未送出 is only said of a message that the site has certainly not saved. */
  label: '未送出' | '可能已送出';
  /** The text of the failed message. */
  words: string;
}

interface Step {
  act: 'putBack' | 'takeOut';
  message: UnsentMessage;
}

/** Returns the text of a failed message to the send box of its own conversation. */
export function createUnsentMessages(): UnsentMessages {
  const waiting = new Map<string, Step[]>();
  const boxes = new Map<string, UnsentMessageBox>();
  const returned = new Map<string, UnsentMessage>();
  const stepsOf = (place: string) => waiting.get(place) ?? [];
  const unsent = () => [...waiting.values()].flat().filter(({ act }) => act === 'putBack');
  pageUnsavedWork.hold(unsentEdits(() => unsent().length > 0));
  const marks = createStore<ReadonlyMap<string, UnsentMark>>(() => new Map());

  function updateMarks(): void {
    const next = new Map<string, UnsentMark>();
    for (const { conversationId, unsure, words } of [
      ...unsent().map(({ message }) => message),
      ...returned.values(),
    ]) {
      if (!conversationId) continue;
      if (!unsure) next.set(conversationId, { label: '未送出', words });
      else if (!next.has(conversationId)) next.set(conversationId, { label: '可能已送出', words });
    }
    marks.setState(next, true);
  }

  function setSteps(place: string, steps: Step[]): void {
    waiting.set(place, steps);
    updateMarks();
  }

  function settle(place: string): void {
    if (returned.delete(place)) updateMarks();
  }

  function deliver(place: string): void {
    const box = boxes.get(place);
    if (!box || box.isBusy()) return;
    const steps = stepsOf(place);
    if (steps.length === 0) return;
    for (const { act, message } of steps) {
      if (act === 'putBack') returned.set(place, message);
      else if (returned.get(place) === message) returned.delete(place);
    }
    setSteps(place, []);
    for (const { act, message } of steps) box[act](message);
  }

  function turnedUp(place: string, message: UnsentMessage): void {
    const others = stepsOf(place).filter((step) => step.message !== message);
    const isStillWaiting = others.length < stepsOf(place).length;
    setSteps(place, isStillWaiting ? others : [...others, { act: 'takeOut', message }]);
    deliver(place);
  }

  return {
    handBack(place, message) {
      // Each message is put in front of the text in the box, so the oldest must be put back last.
      setSteps(place, [{ act: 'putBack', message }, ...stepsOf(place)]);
      deliver(place);
      message.onTurnedUp?.(() => turnedUp(place, message));
      return boxes.has(place);
    },
    receive(place, box) {
      boxes.set(place, box);
      deliver(place);
      return () => {
        if (boxes.get(place) === box) boxes.delete(place);
      };
    },
    wordsFor: (place) =>
      stepsOf(place)
        .flatMap(({ act, message }) => (act === 'putBack' ? message.words : []))
        .join('\n'),
    drop: (place) => setSteps(place, []),
    deliver,
    isOnScreen: (place) => boxes.has(place),
    unsureIn: (place) => returned.get(place)?.unsure,
    settle,
    marks,
  };
}
