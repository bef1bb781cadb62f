import { templateCardsShown } from '@velmora/core/template/template-cards';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { useState } from 'react';
import { useWholeWords } from '../shared/use-whole-words';

export function useTemplateSearch<Card extends SharedTemplateCard>(
  cards: readonly Card[],
  pickedId: string | null,
  lineOf: (card: Card) => string,
) {
  const [query, typeQuery] = useState('');
  const search = useWholeWords(query);
  const shown = templateCardsShown(cards, search, pickedId, lineOf);
  return { query, typeQuery, shown, noMatch: search.trim() !== '' && shown.length === 0 };
}
