import type { SharedTemplateCard } from './template-records';

/** Every kind's card read is cached under this key, so that a block of an owner reaches them all. */
export const TEMPLATE_CARDS_ROOT = ['template-cards'] as const;

/** The cards that a search leaves. The picked one is never hidden, so that it cannot vanish under the person. */
export function templateCardsShown<Card extends Pick<SharedTemplateCard, 'id' | 'name'>>(
  cards: readonly Card[],
  query: string,
  pickedId: string | null,
  /** The line that the card shows under its name. */
  lineOf: (card: Card) => string,
): Card[] {
  const words = query.trim().toLocaleLowerCase();
  const holdsWords = (text: string) => text.toLocaleLowerCase().includes(words);
  return cards.filter((card) => card.id === pickedId || holdsWords(card.name) || holdsWords(lineOf(card)));
}
