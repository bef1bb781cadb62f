import type { PickedItem } from '@velmora/hooks/asset/picked-uploads';

/** What was in a send box when a send that later failed emptied it. */
export interface UnsentMessage {
  words: string;
  items: readonly PickedItem[];
  reason: string;
}

export interface UnsentMessages {
  /** Returns false when no box of that place is on screen. The message then waits for the next one. */
  handBack(place: string, message: UnsentMessage): boolean;
  /** `take` gets the messages that wait for the place at once, and later ones until it is unsubscribed. */
  receive(place: string, take: (message: UnsentMessage) => void): () => void;
}

/** Brings a failed message back to the box of the conversation that it was written in, and to no other. */
export function createUnsentMessages(): UnsentMessages {
  const waiting = new Map<string, UnsentMessage[]>();
  const boxes = new Map<string, (message: UnsentMessage) => void>();

  return {
    handBack(place, message) {
      const take = boxes.get(place);
      if (take) take(message);
      else waiting.set(place, [message, ...(waiting.get(place) ?? [])]);
      return take !== undefined;
    },
    receive(place, take) {
      boxes.set(place, take);
      for (const message of waiting.get(place) ?? []) take(message);
      waiting.delete(place);
      return () => {
        if (boxes.get(place) === take) boxes.delete(place);
      };
    },
  };
}
