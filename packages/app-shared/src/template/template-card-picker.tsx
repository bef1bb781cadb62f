import type { QueryKey } from '@tanstack/react-query';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { mapRead, noneWords, rowsOf, type NoneWords, type Read } from '@velmora/core/async/read';
import { TEMPLATE_CARDS_ROOT } from '@velmora/core/template/template-cards';
import type { RatingAnswer, SharedTemplateCard } from '@velmora/core/template/template-records';
import { TEMPLATE_SEARCH_LABEL, TEMPLATES_LOADING } from '@velmora/core/template/template-words';
import { useTemplateSearch } from '@velmora/hooks/template/use-template-search';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useState, type ReactNode } from 'react';
import { RatedTemplateCard } from './rated-template-card';

export interface TemplateCardPickerProps<Card extends SharedTemplateCard> {
  /** All templates from which the person can choose. */
  cards: Read<readonly Card[]>;
  pickedId: string | null;
  /** A card that is always first and that no search hides, such as the blank one. */
  leading?: ReactNode;
  testPrefix: string;
  onPick: (card: Card) => void;
  menuRowsOf?: (card: Card) => readonly ActionMenuRow[];
  titleOf?: (card: Card) => string;
  lineOf?: (card: Card) => string;
  cardsKey?: QueryKey;
  onRated?: (card: Card, answer: RatingAnswer) => void;
  /** Shown if nobody shares a template, whatever was typed into the search. */
  noCardsLine?: NoneWords | null;
}

export function TemplateCardPicker<Card extends SharedTemplateCard>({
  cards: read,
  pickedId,
  leading,
  testPrefix,
  onPick,
  menuRowsOf,
  titleOf = ({ name }) => name,
  lineOf = ({ description }) => description,
  cardsKey = TEMPLATE_CARDS_ROOT,
  onRated,
  noCardsLine = null,
}: TemplateCardPickerProps<Card>) {
  const cards = rowsOf(read);
  const { query, typeQuery, shown, noMatch } = useTemplateSearch(cards, pickedId);
  // Ratings are stored here, because they don't change the response with the cards, and a card that was hidden by a
  // search would appear again with its old rating. After a new read the cards are new objects without an entry here.
  const [ratings, setRatings] = useState<ReadonlyMap<Card, RatingAnswer>>(new Map());

  const hasNoMatch = noMatch && (cards.length > 0 || noCardsLine === null);

  return (
    <div className="flex flex-col gap-3">
      <TextInput
        type="search"
        value={query}
        onChange={(text) => typeQuery(String(text))}
        placeholder={TEMPLATE_SEARCH_LABEL}
        aria-label={TEMPLATE_SEARCH_LABEL}
        data-test={`${testPrefix}-template-search`}
        className="max-w-xs"
      />
      <div className="grid grid-cols-1 gap-2 empty:hidden sm:grid-cols-2 md:grid-cols-3">
        {leading}
        {shown.map((card) => (
          <RatedTemplateCard
            key={card.id}
            card={{ ...card, ...ratings.get(card) }}
            picked={card.id === pickedId}
            title={titleOf(card)}
            line={lineOf(card)}
            menuRows={menuRowsOf?.(card)}
            testPrefix={testPrefix}
            cardsKey={cardsKey}
            onPick={() => onPick(card)}
            onRated={(answer) => {
              setRatings((old) => new Map(old).set(card, answer));
              onRated?.(card, answer);
            }}
          />
        ))}
      </div>
      <ReadLine
        read={mapRead(read, () => shown)}
        none={hasNoMatch ? noneWords('找不到符合的範本') : noCardsLine}
        reading={TEMPLATES_LOADING}
        data-test={hasNoMatch ? `${testPrefix}-template-no-match` : `${testPrefix}-no-templates`}
        failedTest={`${testPrefix}-templates-error`}
      />
    </div>
  );
}
