/*
 * Holds the text typed into a template search and works out the cards to show from it on each
 * render.
 */
import { templateCardsShown } from '@velmora/core/template/template-cards';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { useState } from 'react';
import { useComposedText } from '../shared/use-composed-text';

export function useTemplateSearch<Card extends SharedTemplateCard>(
  cards: readonly Card[],
  pickedId: string | null,
) {
  const [query, typeQuery] = useState('');
  const search = useComposedText(query);
  const shown = templateCardsShown(cards, search, pickedId);
  // Spaces alone are no search, so noMatch then stays false.
  return { query, typeQuery, shown, noMatch: search.trim() !== '' && shown.length === 0 };
}
