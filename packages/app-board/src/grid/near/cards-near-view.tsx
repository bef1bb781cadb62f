import type { BrowseMode } from '@velmora/core/board/cards/browse-mode';
import { cardDrawsBody } from '@velmora/core/board/cards/card-words';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import { fixedCardHeight } from '@velmora/core/board/cards/masonry-spans';
import { readRootFontSize } from '@velmora/ui/read-root-font-size';
import { memo, useMemo, type ReactNode } from 'react';
import { layOutCards, type CardFlow, type CardPlace } from './card-runs';
import { FarCards, isSameList } from './far-cards';
import { useNearZone } from './use-near-zone';

/** The height of a card that was never measured. */
const ORDINARY_HEIGHT = 180;

interface CardsNearViewProps {
  cards: readonly DrawnCard[];
  browseMode: BrowseMode;
  flow: CardFlow;
  className: string;
  /** The key of a card that must stay on the page, such as one that is being dragged. */
  usedKey?: string | null;
  /** Must return a card with a `key`, and the same key in `data-card`. It has a `place` if the cards are packed. */
  children: (card: DrawnCard, place: CardPlace | undefined) => ReactNode;
}

/**
 * A list of cards, of which only those near the window are rendered and measured:
 *
 *     [ far cards ][ cards [ the window ] cards ][ far cards ]
 *
 * A new card is rendered once in advance, so that it is measured before anybody sees it.
 */
export function CardsNearView(props: CardsNearViewProps) {
  const { cards, browseMode, flow, className, usedKey = null, children: drawCard } = props;
  const { previewContent, autoHeight } = browseMode;
  const keys = useMemo(() => cards.map(({ key }) => key), [cards]);
  const { list, heights, outdated, zone, focused } = useNearZone({
    keys,
    look: autoHeight ? `preview ${previewContent}` : null,
  });
  const rem = readRootFontSize();
  const { places, runs } = useMemo(() => {
    const known = cards.map(({ key, row }) =>
      autoHeight
        ? heights.get(key)
        : rem * fixedCardHeight(cardDrawsBody({ previewContent }, row.shows_body)),
    );
    const laidOut = layOutCards(
      known.map((height) => height ?? ORDINARY_HEIGHT),
      flow,
    );
    return {
      ...laidOut,
      runs: laidOut.runs.map((run) => ({
        ...run,
        cards: cards.slice(run.start, run.end),
        isMeasured:
          !known.slice(run.start, run.end).includes(undefined) &&
          !(outdated && keys.slice(run.start, run.end).some((key) => outdated.has(key))),
      })),
    };
  }, [cards, keys, heights, outdated, flow, rem, previewContent, autoHeight]);
  const usedPlaces = [focused, usedKey].flatMap((key) => (key === null ? [] : [keys.indexOf(key)]));

  return (
    <div ref={list} data-test="card-list" data-packed={flow.isPacked} className={className}>
      {runs.map(({ start, end, top, bottom, tops, cards: run, isMeasured }) => {
        const isNear = bottom > zone.top && top < zone.bottom;
        const isUsed = usedPlaces.some((place) => place >= start && place < end);
        return isNear || isUsed || !isMeasured ? (
          <NearCards
            key={start}
            cards={run}
            places={places && places.slice(start, end)}
            drawCard={drawCard}
          />
        ) : (
          <FarCards
            key={start}
            cards={run}
            drawsBodies={previewContent}
            top={top}
            bottom={bottom}
            tops={tops}
            isPacked={flow.isPacked}
          />
        );
      })}
    </div>
  );
}

interface NearCardsProps {
  cards: readonly DrawnCard[];
  places: readonly CardPlace[] | null;
  drawCard: CardsNearViewProps['children'];
}

const NearCards = memo(
  function NearCards({ cards, places, drawCard }: NearCardsProps) {
    return cards.map((card, at) => drawCard(card, places?.[at]));
  },
  (one, other) =>
    one.drawCard === other.drawCard &&
    isSameList(one.cards, other.cards) &&
    isSamePlaces(one.places ?? [], other.places ?? []),
);

const isSamePlaces = (one: readonly CardPlace[], other: readonly CardPlace[]): boolean =>
  one.length === other.length &&
  one.every(({ column, row, span }, at) => {
    const place = other[at]!;
    return column === place.column && row === place.row && span === place.span;
  });
