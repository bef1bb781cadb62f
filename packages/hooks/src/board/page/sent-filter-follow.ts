/** What a read of the cards sends of the filters and the order. */
export interface SentFilterFollowParts<Sent> {
  sentNow(): Sent;
  /** Whether the views and the tables are loaded. Until then the filter and the order are not known. */
  areListsIn(): boolean;
  readAgain(): void;
}

export interface SentFilterFollow<Sent> {
  /** Call it when a read is sent. Returns what the read must carry. */
  asked(): Sent;
  /**
   * Reads the cards once more, if the newest read went out before the lists were loaded and would carry something
   * else now.
   */
  check(): void;
}

export function createSentFilterFollow<Sent>(parts: SentFilterFollowParts<Sent>): SentFilterFollow<Sent> {
  const { sentNow, areListsIn, readAgain } = parts;
  let early: string | null = null;

  return {
    asked() {
      const sent = sentNow();
      early = areListsIn() ? null : JSON.stringify(sent);
      return sent;
    },
    check() {
      if (early === null || !areListsIn()) return;
      const before = early;
      early = null;
      if (JSON.stringify(sentNow()) !== before) readAgain();
    },
  };
}
