import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { createCardWatch } from './card-watch';
import { nearCardsOf, NO_NEAR_CARDS } from './near-cards';

/** In px, by the card's key, as it was last drawn whole. */
type CardHeights = ReadonlyMap<string, number>;

const NO_HEIGHTS: CardHeights = new Map();

export interface CardRoom {
  /** Whether only the card's height and its words are on the page. */
  isFar: boolean;
  /** Undefined while nobody has measured the card. */
  height: number | undefined;
}

interface NearCardsOptions {
  /** In the order of their elements in the list. */
  keys: readonly string[];
  /** What all heights depend on. Null for cards that know their height, which are not measured. */
  look: string | null;
}

/**
 * Draws only the cards near the window whole, and measures only those:
 *
 *     [ far cards ][ whole cards [ the window ] whole cards ][ far cards ]
 *
 * A new card is drawn whole once, and measured before anybody sees it. Each card's element has its key in `data-card`
 * and, while it is whole, `watchCard` as its `ref`.
 */
export function useNearCards({ keys, look }: NearCardsOptions) {
  const list = useRef<HTMLDivElement>(null);
  const [near, setNear] = useState(NO_NEAR_CARDS);
  const [focused, setFocused] = useState<string | null>(null);
  const [heights, setHeights] = useState(NO_HEIGHTS);
  const [measuredLook, setMeasuredLook] = useState(look);
  if (look !== measuredLook) {
    setMeasuredLook(look);
    setHeights(NO_HEIGHTS);
  }
  const [watch] = useState(createCardWatch);

  const measure = useEffectEvent((cards: readonly HTMLElement[]) => {
    if (look === null) return;
    const changed = cards
      .map((card) => [card.dataset.card!, card.offsetHeight] as const)
      .filter(([key, height]) => height > 0 && height !== heights.get(key));
    if (changed.length === 0) return;
    const drawn = new Set(keys);
    setHeights(new Map([...heights, ...changed].filter(([key]) => drawn.has(key))));
  });

  const chooseNear = useEffectEvent(() => {
    if (!list.current?.offsetHeight) return;
    setNear(nearCardsOf(list.current.children, near));
    // It would take the focus along if it left the page.
    const card = document.activeElement?.closest<HTMLElement>('[data-card]');
    setFocused(card && list.current.contains(card) ? card.dataset.card! : null);
  });

  useLayoutEffect(() => {
    // oxlint-disable-next-line react/set-state-in-effect -- only a drawn card can be measured
    measure(watch.takeNew());
    chooseNear();
  });
  useLayoutEffect(() => watch.start((cards) => flushSync(() => measure(cards))), [watch]);
  useEffect(() => {
    // Any box around the list may scroll. Cards are drawn at once, since a jump would show far ones otherwise.
    const follow = () => flushSync(chooseNear);
    window.addEventListener('scroll', follow, { capture: true, passive: true });
    window.addEventListener('resize', follow);
    return () => {
      window.removeEventListener('scroll', follow, { capture: true });
      window.removeEventListener('resize', follow);
    };
  }, []);

  return {
    list,
    watchCard: watch.card,
    roomOf(key: string, place: number): CardRoom {
      const height = heights.get(key);
      const isNear = (place >= near.start && place < near.end) || key === focused;
      return { height, isFar: !isNear && (look === null || height !== undefined) };
    },
  };
}
