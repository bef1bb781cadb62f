/** The changes of cards that are being saved. */
export interface CardChanges {
  send<Answer>(change: () => Promise<Answer>): Promise<Answer>;
  /**
   * Resolves when no change is being saved. A change is shown as soon as it is sent, and a read that is answered before
   * it was saved would revert it. Never await this inside a change.
   */
  whenSettled(): Promise<void>;
  /** The returned function tells whether any change was being saved since `watch` was called. */
  watch(): () => boolean;
}

export function createCardChanges(): CardChanges {
  let unsaved = 0;
  let sentCount = 0;
  let waiters: (() => void)[] = [];

  return {
    async send(change) {
      unsaved++;
      sentCount++;
      try {
        return await change();
      } finally {
        unsaved--;
        if (unsaved === 0) {
          const ended = waiters;
          waiters = [];
          for (const go of ended) go();
        }
      }
    },
    async whenSettled() {
      while (unsaved > 0) await new Promise<void>((go) => waiters.push(go));
    },
    watch() {
      const [wereUnsaved, sentBefore] = [unsaved > 0, sentCount];
      return () => wereUnsaved || sentCount !== sentBefore;
    },
  };
}
