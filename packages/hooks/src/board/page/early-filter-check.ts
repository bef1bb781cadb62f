/** `Sent` is the filter and the order that a request for cards contains. */
interface EarlyFilterCheckParts<Sent> {
  sentNow(): Sent;
  /** Whether the views and the tables were read. Until then, the filter and the order are unknown. */
  areListsIn(): boolean;
  readAgain(): void;
}

export function createEarlyFilterCheck<Sent>(parts: EarlyFilterCheckParts<Sent>) {
  const { sentNow, areListsIn, readAgain } = parts;
  let early: string | null = null;

  return {
    /** Must be called when a request is sent. Returns what it must contain. */
    asked(): Sent {
      const sent = sentNow();
      early = areListsIn() ? null : JSON.stringify(sent);
      return sent;
    },
    /**
     * If the newest request was sent before the views and the tables were read, and its filter or order was wrong, reads
     * the cards again.
     */
    check() {
      if (early === null || !areListsIn()) return;
      const before = early;
      early = null;
      if (JSON.stringify(sentNow()) !== before) readAgain();
    },
  };
}
