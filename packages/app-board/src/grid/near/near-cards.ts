/** How near to the window cards may come before they are drawn whole. */
const NEAR_PX = 400;
/** How far from the window they are drawn. It reaches further than `NEAR_PX`, so that a scroll draws now and then. */
const DRAWN_PX = 800;
/** More than any card is tall. */
const TALLEST_CARD_PX = 480;

/** The places of the cards near the window, from `start` to before `end`. */
export interface NearCards {
  start: number;
  end: number;
}

export const NO_NEAR_CARDS: NearCards = { start: 0, end: 0 };

/** Returns the same places while they still hold every card that is near. */
export function nearCardsOf(cards: HTMLCollection, now: NearCards): NearCards {
  const needed = cardsWithin(cards, NEAR_PX);
  const isDrawn = needed.start >= now.start && needed.end <= now.end;
  return isDrawn ? now : cardsWithin(cards, DRAWN_PX);
}

const cardsWithin = (cards: HTMLCollection, px: number): NearCards => ({
  start: firstBelow(cards, -px - TALLEST_CARD_PX),
  end: firstBelow(cards, window.innerHeight + px),
});

/** The place of the first card that begins below a line across the window. No card begins above one before it. */
function firstBelow(cards: HTMLCollection, y: number): number {
  let [low, high] = [0, cards.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (cards[middle]!.getBoundingClientRect().top < y) low = middle + 1;
    else high = middle;
  }
  return low;
}
