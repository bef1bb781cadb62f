import type { UnkeptSend } from '@velmora/core/conversation/send-box/chat-send';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { unsentEdits } from '@velmora/core/workspace/unsaved-work';
import type { PickedItem } from '@velmora/hooks/media-editor/asset/picked-uploads';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** What was in a send box when a send that later failed emptied it. */
export interface UnsentMessage extends Pick<UnkeptSend, 'onTurnedUp'> {
  words: string;
  items: readonly PickedItem[];
  reason: string;
  /** Only set when the words were to replace an earlier message. */
  replacesMessageId?: string;
  /** The conversation that was written to, if it exists by now. */
  conversationId?: string | null;
}

/** A send box on screen. */
export interface UnsentMessageBox {
  putBack(message: UnsentMessage): void;
  /** The message was sent after all. */
  takeOut(message: UnsentMessage): void;
  /** Whether nothing may be written into the box right now. */
  isBusy(): boolean;
}

export interface UnsentMessages {
  /** Returns false when no box of that place is on screen. The message then waits for the next one. */
  handBack(place: string, message: UnsentMessage): boolean;
  /** Returns the function that takes the box off its place. */
  receive(place: string, box: UnsentMessageBox): () => void;
  /** A box calls it once it is no longer busy. */
  deliver(place: string): void;
  isOnScreen(place: string): boolean;
  /** What came back to the box was sent or removed. */
  settle(place: string): void;
  /** The conversations with a failed message that waits for its box, or still stands in it. */
  conversationIds: StoreApi<readonly string[]>;
}

interface Step {
  act: 'putBack' | 'takeOut';
  message: UnsentMessage;
}

/** Brings a failed message back to the box of the conversation that it was written in, and to no other. */
export function createUnsentMessages(): UnsentMessages {
  const waiting = new Map<string, Step[]>();
  const boxes = new Map<string, UnsentMessageBox>();
  const returned = new Map<string, UnsentMessage>();
  const stepsOf = (place: string) => waiting.get(place) ?? [];
  const unsent = () => [...waiting.values()].flat().filter(({ act }) => act === 'putBack');
  pageUnsavedWork.hold(unsentEdits(() => unsent().length > 0));
  const conversationIds = createStore<readonly string[]>(() => []);

  function tellConversations(): void {
    const messages = [...unsent().map(({ message }) => message), ...returned.values()];
    conversationIds.setState(
      messages.flatMap(({ conversationId }) => conversationId ?? []),
      true,
    );
  }

  function setSteps(place: string, steps: Step[]): void {
    waiting.set(place, steps);
    tellConversations();
  }

  function settle(place: string): void {
    if (returned.delete(place)) tellConversations();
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
      // Each one is put in front of what the box holds, so the oldest comes last.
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
    deliver,
    isOnScreen: (place) => boxes.has(place),
    settle,
    conversationIds,
  };
}
