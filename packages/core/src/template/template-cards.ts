import type { SharedTemplateCard } from './template-records';

/**
 * The first part of the cache key for all lists of templates, so that they can be read again together after an owner
 * was blocked.
 */
export const TEMPLATE_CARDS_ROOT = ['template-cards'] as const;

/** The cards that match a search. The picked card is always included, so that it does not disappear. */
export function templateCardsShown<Card extends Pick<SharedTemplateCard, 'id' | 'name' | 'description'>>(
  cards: readonly Card[],
  query: string,
  pickedId: string | null,
): Card[] {
  const words = query.trim().toLocaleLowerCase();
  const holdsWords = (text: string) => text.toLocaleLowerCase().includes(words);
  return cards.filter(
    (card) => card.id === pickedId || holdsWords(card.name) || holdsWords(card.description),
  );
}
