/** What a read of the cards sends of the filters and the order. */
export interface SentFilterFollowParts<Sent> {
  sentNow(): Sent;
  /** Without the views and the tables, neither a filter nor an order can be told. */
  areListsIn(): boolean;
  readAgain(): void;
}

export interface SentFilterFollow<Sent> {
  /** A read is sent. Returns what it carries. */
  asked(): Sent;
  /** Reads the cards once more, if the newest read went out too early and would carry something else now. */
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
