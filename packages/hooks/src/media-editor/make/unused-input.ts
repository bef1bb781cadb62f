interface MakingCard {
  id: string;
  status: 'idle' | 'generating' | 'success' | 'error';
}

/** The texts and files that the person has put into a card. */
type Input = readonly (string | File | null | readonly File[])[];

export interface UnusedInput<Card> {
  /** Must be called whenever the cards change. */
  follow(cards: readonly Card[], before: readonly Card[]): void;
  isIn(card: Card): boolean;
}

/**
 * Knows which cards contain input from which nothing was generated yet, so that it would be lost with the page. Input
 * that was used is stored at the site.
 */
export function createUnusedInput<Card extends MakingCard>(
  inputOf: (card: Card) => Input,
): UnusedInput<Card> {
  const inputInProgress = new Map<string, Input>();
  const usedInput = new Map<string, Input>();

  return {
    follow(cards, before) {
      for (const card of cards) {
        if (card.status === before.find(({ id }) => id === card.id)?.status) continue;
        if (card.status === 'generating') inputInProgress.set(card.id, inputOf(card));
        if (card.status === 'success') usedInput.set(card.id, inputInProgress.get(card.id) ?? []);
      }
    },
    isIn(card) {
      const used = usedInput.get(card.id);
      return inputOf(card).some((part, at) => !isEmpty(part) && part !== used?.[at]);
    },
  };
}

const isEmpty = (part: Input[number]): boolean =>
  part === null || (typeof part === 'string' ? part.trim() === '' : 'length' in part && part.length === 0);
