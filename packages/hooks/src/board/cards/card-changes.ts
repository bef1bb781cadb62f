/** The changes of cards that were sent and have not landed yet. */
export interface CardChanges {
  send<Answer>(change: () => Promise<Answer>): Promise<Answer>;
  /**
   * Resolves once no change is out, at once if none is. The screen shows a change as soon as it is sent, and a read
   * that the site answers before it landed would take it back. Never wait for this inside a change.
   */
  landed(): Promise<void>;
  /** Returns a check that tells whether any change was out since. */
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
    async landed() {
      while (out > 0) await new Promise<void>((go) => waits.push(go));
    },
    watch() {
      const [wereOut, sentBefore] = [out > 0, sent];
      return () => wereOut || sent !== sentBefore;
    },
  };
}
