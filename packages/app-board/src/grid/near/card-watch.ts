export interface CardWatch {
  /** The `ref` of a card that is drawn whole. */
  card: (card: HTMLElement | null) => (() => void) | undefined;
  /** The cards that were not yet there at the last call. */
  takeNew(): HTMLElement[];
  /** Reports each new size before it is painted. Returns the stop. */
  start(onResized: (cards: HTMLElement[]) => void): () => void;
}

/** Tells which cards came onto the page, and which of them have another size now, for whatever reason. */
export function createCardWatch(): CardWatch {
  const fresh = new Set<HTMLElement>();
  const unobserved = new Set<HTMLElement>();
  let observer: ResizeObserver | null = null;
  let frame = 0;

  // In the next frame. A card that is observed while sizes are being reported would cause an error of the page.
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
