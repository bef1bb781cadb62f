import { ListEnd } from '@velmora/app-shared/layout/list-end';
import type { BrowseMode } from '@velmora/core/board/cards/browse-mode';
import { BOARD_GRID_WORDS } from '@velmora/core/board/cards/card-words';
import { drawnCardsReader } from '@velmora/core/board/cards/drawn-cards';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BatchTail } from '@velmora/core/custom-data/rows-list/batch-tail';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { failedRead, type Read } from '@velmora/core/async/read';
import type { BoardView } from '@velmora/core/table-view/table-view';
import type { CardActions } from '@velmora/hooks/board/cards/board-cards';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { memo, useMemo, useState, type ReactNode } from 'react';
import { useCardSteps } from './card-force-delete';
import { CardList } from './card-list';
import { BOARD_LIST_CLASS, GROUP_HEADING_CLASS } from './card-looks';
import { LoadingCards } from './loading-cards';
import { NoCards } from './no-cards';

export interface BoardGridProps {
  /** The rows that are read, in their order. */
  rows: readonly CustomDataRow[];
  view: RowState;
  /** The views whose cards are shown. */
  views: readonly BoardView[];
  tables: readonly CustomTable[];
  browseMode: BrowseMode;
  /**
   * The state of the board's rows. It is "reading" while the first cards are read, and while it is not known which to
   * read.
   */
  read: Read<unknown>;
  tail: BatchTail;
  /** Shown in place of the cards if there are none. */
  empty?: ReactNode;
  onMore: () => void;
  onRetry: () => void;
  onOpen: (row: CustomDataRow, view: BoardView) => void;
  actions: CardActions;
  /** Offline, the cards are read-only. */
  offline: boolean;
}

/** The cards of the board if they are not grouped. */
export const BoardGrid = memo(function BoardGrid(props: BoardGridProps) {
  const { rows, view, views, tables, browseMode, read, tail, empty, onMore, onRetry, onOpen } = props;
  const [readCards] = useState(drawnCardsReader);
  const cards = useMemo(() => readCards(rows, views, tables), [readCards, rows, views, tables]);
  const { onStep, question } = useCardSteps(props.actions, props.offline);

  return (
    <>
      <TooltipBox>
        <div data-test="board-grid">
          {cards.length === 0 && read.state === 'reading' && (
            <div className={BOARD_LIST_CLASS}>
              <LoadingCards count={6} />
            </div>
          )}
          {cards.length === 0 && tail === 'ended' && (empty ?? <NoCards view={view} read={read} />)}
          <CardGroups cards={cards} view={view} browseMode={browseMode} onOpen={onOpen} onStep={onStep} />
          {tail === 'reading' && (
            <div className={`mt-4 ${BOARD_LIST_CLASS}`}>
              <LoadingCards count={3} test="row-batch-skeleton" />
            </div>
          )}
          {tail === 'failed' && (
            <ReadFailed
              read={failedRead(BOARD_GRID_WORDS.readFailed, onRetry)}
              againWords={BOARD_GRID_WORDS.retry}
              data-test="row-batch-failed"
              className="mt-4 justify-center"
            />
          )}
          {/* If there are rows but no view shows a card for them, the end would stay in view, and would read more
              and more rows. */}
          {tail === 'more' && (cards.length > 0 || rows.length === 0) && (
            <ListEnd onReached={onMore} batchKey={rows.length} />
          )}
        </div>
      </TooltipBox>
      {question}
    </>
  );
});

type CardGroupsProps = Parameters<typeof CardList>[0];

function CardGroups({ cards, ...rest }: CardGroupsProps) {
  const pinned = useMemo(() => cards.filter(({ row }) => row.pinned_at), [cards]);
  const others = useMemo(() => cards.filter(({ row }) => !row.pinned_at), [cards]);
  return (
    <>
      {pinned.length > 0 && (
        <>
          <h2 className={GROUP_HEADING_CLASS}>{BOARD_GRID_WORDS.pinned}</h2>
          <CardList cards={pinned} {...rest} />
          {others.length > 0 && <h2 className={`mt-6 ${GROUP_HEADING_CLASS}`}>{BOARD_GRID_WORDS.others}</h2>}
        </>
      )}
      {others.length > 0 && <CardList cards={others} {...rest} />}
    </>
  );
}
