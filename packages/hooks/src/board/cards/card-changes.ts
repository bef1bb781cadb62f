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
  let out = 0;
  let sent = 0;
  let waits: (() => void)[] = [];

  return {
    async send(change) {
      out++;
      sent++;
      try {
        return await change();
      } finally {
        out--;
        if (out === 0) {
          const waiting = waits;
          waits = [];
          for (const go of waiting) go();
        }
      }
    },
    async whenSettled() {
      while (out > 0) await new Promise<void>((go) => waits.push(go));
    },
    watch() {
      const [wereOut, sentBefore] = [out > 0, sent];
      return () => wereOut || sent !== sentBefore;
    },
  };
}
