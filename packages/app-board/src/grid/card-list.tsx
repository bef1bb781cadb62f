import type { BrowseMode } from '@velmora/core/board/cards/browse-mode';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CardStep } from '@velmora/core/custom-data/row/row-steps';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { memo, useCallback, useMemo, type CSSProperties } from 'react';
import { BoardCard } from './board-card';
import { BOARD_LIST_CLASS, BOARD_MASONRY_CLASS } from './card-looks';
import type { CardPlace } from './near/card-runs';
import { CardsNearView, type NearCardProps } from './near/cards-near-view';
import { useColumnCount } from './near/use-column-count';

/** What the cards of a list share. */
export interface CardSettings {
  view: RowState;
  browseMode: BrowseMode;
  onOpen: (row: CustomDataRow, view: BoardView) => void;
  /** Absent while no step can be taken. */
  onStep: ((step: CardStep, row: CustomDataRow) => void) | undefined;
}

interface CardListProps extends CardSettings {
  cards: readonly DrawnCard[];
}

/** Cards in even lines or, while each is as tall as what it holds, close under one another. */
export const CardList = memo(function CardList(props: CardListProps) {
  const { cards, view, browseMode, onOpen, onStep } = props;
  const isPacked = browseMode.autoHeight;
  const columnCount = useColumnCount();
  const flow = useMemo(() => ({ columnCount, isPacked, lineGap: 16 }), [columnCount, isPacked]);
  const drawCard = useCallback(
    ({ card, place, watchCard }: NearCardProps) => (
      <ListedCard
        key={card.key}
        card={card}
        {...place}
        watchCard={watchCard}
        {...{ view, browseMode, onOpen, onStep }}
      />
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

type ListedCardProps = Omit<NearCardProps, 'place'> & Partial<CardPlace> & CardSettings;

const ListedCard = memo(function ListedCard(props: ListedCardProps) {
  const { card, column, row: gridRow, span, view, browseMode, watchCard, onOpen, onStep } = props;
  const { key, row, title, color, view: boardView } = card;
  const placeStyle =
    column !== undefined && gridRow !== undefined
      ? ({ '--board-span': span, gridColumnStart: column + 1, gridRowStart: gridRow + 1 } as CSSProperties)
      : undefined;
  return (
    <BoardCard
      ref={watchCard}
      data-card={key}
      row={row}
      view={view}
      title={title}
      viewName={boardView.name}
      color={color}
      browseMode={browseMode}
      showsBody={row.shows_body}
      style={placeStyle}
      onOpen={() => onOpen(row, boardView)}
      onStep={onStep && ((step) => onStep(step, row))}
    />
  );
});
