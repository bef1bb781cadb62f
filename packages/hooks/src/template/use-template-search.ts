import { templateCardsShown } from '@velmora/core/template/template-cards';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { useState } from 'react';

export function useTemplateSearch<Card extends SharedTemplateCard>(
  cards: readonly Card[],
  pickedId: string | null,
  lineOf: (card: Card) => string,
) {
  const [query, typeQuery] = useState('');
  const shown = templateCardsShown(cards, query, pickedId, lineOf);
  return { query, typeQuery, shown, noMatch: query.trim() !== '' && shown.length === 0 };
}
