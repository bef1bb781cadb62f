export interface CardWatch {
  /** The `ref` of a card that is rendered completely. */
  card: (card: HTMLElement | null) => (() => void) | undefined;
  /** Returns the cards that were added since the last call. */
  takeNew(): HTMLElement[];
  /** Reports each new size before the next paint. Returns the function that stops this. */
  start(onResized: (cards: HTMLElement[]) => void): () => void;
}

/** Tells which cards were added to the page, and which of them have changed their size. */
export function createCardWatch(): CardWatch {
  const fresh = new Set<HTMLElement>();
  const unobserved = new Set<HTMLElement>();
  let observer: ResizeObserver | null = null;
  let frame = 0;

  // This waits for the next frame, because observing a card while sizes are being reported causes an error event.
  const observeSoon = () => {
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      for (const card of unobserved) observer?.observe(card);
      unobserved.clear();
    });
  };

  return {
    card(card) {
      if (!card) return;
      fresh.add(card);
      unobserved.add(card);
      observeSoon();
      return () => {
        fresh.delete(card);
        unobserved.delete(card);
        observer?.unobserve(card);
      };
    },
    takeNew() {
      const cards = [...fresh];
      fresh.clear();
      return cards;
    },
    start(onResized) {
      const current = new ResizeObserver((entries) =>
        onResized(entries.map(({ target }) => target as HTMLElement)),
      );
      observer = current;
      return () => {
        cancelAnimationFrame(frame);
        frame = 0;
        current.disconnect();
      };
    },
  };
}
