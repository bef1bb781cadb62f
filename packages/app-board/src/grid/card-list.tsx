import type { BrowseMode } from '@velmora/core/board/cards/browse-mode';
import { cardDrawsBody } from '@velmora/core/board/cards/card-words';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import { spanFor } from '@velmora/core/board/cards/masonry-spans';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CardStep } from '@velmora/core/custom-data/row/row-steps';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { memo, useMemo, type CSSProperties } from 'react';
import { BoardCard } from './board-card';
import { BOARD_LIST_CLASS, BOARD_MASONRY_CLASS } from './card-looks';
import { farWordsOf } from './far-words';
import { useNearCards, type CardRoom } from './near/use-near-cards';

interface CardListProps {
  cards: readonly DrawnCard[];
  view: RowState;
  browseMode: BrowseMode;
  onOpen: (row: CustomDataRow, view: BoardView) => void;
  onStep: (step: CardStep, row: CustomDataRow) => void;
}

/** Cards in even lines or, while each is as tall as what it holds, close under one another. */
export const CardList = memo(function CardList({ cards, ...rest }: CardListProps) {
  const { previewContent, autoHeight } = rest.browseMode;
  const keys = useMemo(() => cards.map(({ key }) => key), [cards]);
  const { list, watchCard, roomOf } = useNearCards({
    keys,
    look: autoHeight ? `preview ${previewContent}` : null,
  });
  return (
    <div
      ref={list}
      data-test="card-list"
      data-packed={autoHeight}
      className={autoHeight ? BOARD_MASONRY_CLASS : BOARD_LIST_CLASS}
    >
      {cards.map((card, place) => (
        <ListedCard key={card.key} card={card} {...roomOf(card.key, place)} {...rest} watchCard={watchCard} />
      ))}
    </div>
  );
});

interface ListedCardProps extends Omit<CardListProps, 'cards'>, CardRoom {
  card: DrawnCard;
  watchCard: (card: HTMLElement | null) => (() => void) | undefined;
}

const ListedCard = memo(function ListedCard(props: ListedCardProps) {
  const { card, isFar, height, view, browseMode, watchCard, onOpen, onStep } = props;
  const { key, row, title, color, view: boardView } = card;
  const showsBody = row.shows_body;
  return (
    <BoardCard
      ref={isFar ? undefined : watchCard}
      data-card={key}
      row={row}
      view={view}
      title={title}
      viewName={boardView.name}
      color={color}
      browseMode={browseMode}
      showsBody={showsBody}
      farWords={isFar ? farWordsOf(card, cardDrawsBody(browseMode, showsBody)) : null}
      style={browseMode.autoHeight ? cardSpanStyle(height, isFar) : undefined}
      onOpen={() => onOpen(row, boardView)}
      onStep={(step) => onStep(step, row)}
    />
  );
});

/** A far card holds nothing that would give it its height. */
function cardSpanStyle(height: number | undefined, isFar: boolean): CSSProperties | undefined {
  if (height === undefined) return undefined;
  return { '--board-span': spanFor(height), ...(isFar && { height }) } as CSSProperties;
}
