/** The changes of cards that were sent and have not landed yet. */
export interface CardChanges {
  send<Answer>(change: () => Promise<Answer>): Promise<Answer>;
  /**
   * Resolves once no change is out, at once if none is. The screen shows a change as soon as it is sent, and a read
   * that the site answers before it landed would take it back. Never wait for this inside a change.
   */
  landed(): Promise<void>;
}

export function createCardChanges(): CardChanges {
  let out = 0;
  let waits: (() => void)[] = [];

  return {
    async send(change) {
      out++;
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
  };
}
