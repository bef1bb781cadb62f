/** The name of a browser lock. Each window holds it in shared mode until its typed text is safe. */
const WORDS = 'velmora-typed-words';
const ENDED = 'velmora-sign-in-ended';

/**
 * When the sign-in ends, one window closes all others and clears the device. Before that, it waits until the person
 * has copied their text in each of them.
 */
export interface WordsOfAllWindows {
  /** Runs `clear` if no other window is open. Then holds the lock until `confirmCopied` is called. */
  clearFirst(clear: () => Promise<void>): Promise<void>;
  /** Tells the other windows that the sign-in has ended. */
  tellOthers(): void;
  onEndElsewhere(listener: () => void): void;
  /** Reports that this window has no unsaved text any more. Settles in only one window, when that is true of all. */
  confirmCopied(): Promise<void>;
}

export function createWordsOfAllWindows(locks: LockManager = navigator.locks): WordsOfAllWindows {
  const channel = new BroadcastChannel(ENDED);
  const copied = Promise.withResolvers<void>();
  return {
    async clearFirst(clear) {
      await locks.request(WORDS, { ifAvailable: true }, (lock) => (lock ? clear() : undefined));
      void locks.request(WORDS, { mode: 'shared' }, () => copied.promise);
    },
    tellOthers: () => channel.postMessage(null),
    onEndElsewhere: (listener) => channel.addEventListener('message', listener),
    confirmCopied() {
      copied.resolve();
      return new Promise((resolve) => {
        // Held until this page is closed, so that only one of several windows clears the device and stays open.
        void locks.request(WORDS, () => {
          resolve();
          return new Promise(() => {});
        });
      });
    },
  };
}
