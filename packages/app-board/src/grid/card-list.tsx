import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import { memo, useCallback, useMemo, type CSSProperties } from 'react';
import { BoardCard, type CardSettings, type ListCardProps } from './board-card';
import { BOARD_LIST_CLASS, BOARD_MASONRY_CLASS } from './card-looks';
import type { CardPlace } from './near/card-runs';
import { CardsNearView } from './near/cards-near-view';
import { useColumnCount } from './near/use-column-count';

interface CardListProps extends CardSettings {
  cards: readonly DrawnCard[];
}

/** The cards of a list. They are in even lines or, if each is as tall as its content, packed in columns. */
export const CardList = memo(function CardList(props: CardListProps) {
  const { cards, view, browseMode, onOpen, onStep } = props;
  const isPacked = browseMode.autoHeight;
  const columnCount = useColumnCount();
  const flow = useMemo(() => ({ columnCount, isPacked, lineGap: 16 }), [columnCount, isPacked]);
  const drawCard = useCallback(
    (card: DrawnCard, place?: CardPlace) => (
      <ListedCard key={card.key} card={card} {...place} {...{ view, browseMode, onOpen, onStep }} />
    ),
    [view, browseMode, onOpen, onStep],
  );
  return (
    <CardsNearView
      cards={cards}
      browseMode={browseMode}
      flow={flow}
      className={isPacked ? BOARD_MASONRY_CLASS : BOARD_LIST_CLASS}
    >
      {drawCard}
    </CardsNearView>
  );
});

/** The position is passed as separate props, so that a card is not rendered again if its position stays the same. */
const ListedCard = memo(function ListedCard(props: ListCardProps & Partial<CardPlace>) {
  const { column, row, span, ...card } = props;
  const placeStyle =
    column !== undefined && row !== undefined
      ? ({ '--board-span': span, gridColumnStart: column + 1, gridRowStart: row + 1 } as CSSProperties)
      : undefined;
  return <BoardCard {...card} style={placeStyle} />;
});
