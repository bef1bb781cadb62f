import { createListeners } from '@velmora/core/listeners';
import { useEffect, useState } from 'react';

/** Whether a word is being composed in a text area. Whatever is written into it meanwhile would double the word. */
export interface Composition {
  isUnderWay(): boolean;
  /** Runs at once, or when the composition has ended. */
  after(write: () => void): void;
  onEnd(listener: () => void): () => void;
}

export function useComposition(textArea: HTMLTextAreaElement | null): Composition {
  const [composition] = useState(createComposition);
  useEffect(() => (textArea ? composition.follow(textArea) : undefined), [composition, textArea]);
  return composition;
}

function createComposition(): Composition & { follow(textArea: HTMLTextAreaElement): () => void } {
  const ends = createListeners();
  let isUnderWay = false;

  return {
    isUnderWay: () => isUnderWay,
    after(write) {
      if (!isUnderWay) return write();
      const unsubscribe = ends.on(() => {
        unsubscribe();
        write();
      });
    },
    onEnd: ends.on,
    follow(textArea) {
      const listening = new AbortController();
      const { signal } = listening;
      textArea.addEventListener('compositionstart', () => void (isUnderWay = true), { signal });
      textArea.addEventListener(
        'compositionend',
        () => {
          isUnderWay = false;
          ends.tell();
        },
        { signal },
      );
      return () => {
        listening.abort();
        isUnderWay = false;
      };
    },
  };
}
