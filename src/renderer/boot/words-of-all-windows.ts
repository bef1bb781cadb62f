/** Each window holds it, shared with the others, until its typed words are safe. */
const WORDS = 'velmora-typed-words';
const ENDED = 'velmora-sign-in-ended';

/**
 * A device is only cleared in one window, after all others were closed. So when the sign-in ends, that window waits until
 * the person has copied their words in each of them.
 */
export interface WordsOfAllWindows {
  /** Clears the device before this window holds words, unless another one still does. */
  clearFirst(clear: () => Promise<void>): Promise<void>;
  /** Tells the other windows that the sign-in has ended. */
  tellOthers(): void;
  onEndElsewhere(listener: () => void): void;
  /** Settles once no window holds words any more. */
  areCopied(): Promise<void>;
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
    areCopied() {
      copied.resolve();
      return new Promise((resolve) => {
        // Held until this page has gone: of several windows, only one clears the device and stays.
        void locks.request(WORDS, () => {
          resolve();
          return new Promise(() => {});
        });
      });
    },
  };
}
