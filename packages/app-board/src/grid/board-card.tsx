/*
 * Draws one card of the board, in a grid or in a column. BoardCard makes the outer article with
 * its colour, height and click handling. CardContent fills it with heading, body preview, view
 * name and sharing marks, and CardSteps adds the action buttons. A click anywhere on the card
 * bubbles up to the article and opens the row, except in the trash, and the area of the action
 * buttons stops that.
 */
import type { BrowseMode } from '@velmora/core/board/cards/browse-mode';
import { CARD_WORDS, cardDrawsBody, cardHeadingOf, cardMarksOf } from '@velmora/core/board/cards/card-words';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import { cn } from '@velmora/core/look/cn';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { CARD_STEP_WORDS, cardStepsOf, type CardStep } from '@velmora/core/custom-data/row/row-steps';
import {
  OPTION_COLOR_CARD_CLASSES,
  OPTION_COLOR_CARD_PLAIN,
  OPTION_COLOR_FADE_CLASSES,
} from '@velmora/core/custom-table/option-colors/option-color-looks';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { BoardView } from '@velmora/core/table-view/table-view';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Pill } from '@velmora/ui/status/pill';
import type { ComponentProps } from 'react';
import { BoardPreview } from './board-preview';
import { fixedHeightClass, headingLinesClass, STEP_ICONS } from './card-looks';

/** The props that the cards of a list share. */
export interface CardSettings {
  /**
   * The state of the rows, such as 'rows' or 'trash'. The Board View of a card is in card.view.
   */
  view: RowState;
  browseMode: BrowseMode;
  onOpen: (row: CustomDataRow, view: BoardView) => void;
  /** Undefined while no action is possible. */
  onStep: ((step: CardStep, row: CustomDataRow) => void) | undefined;
}

/** The props of one card, as its list sets them. */
export interface ListCardProps extends CardSettings {
  /**
   * Brings its own row and Board View, so cards of several views can stand in one list.
   */
  card: DrawnCard;
}

/**
 * The card's own props win over article attributes of the same name. Children are left out because
 * the card draws its content itself.
 */
type BoardCardProps = ListCardProps &
  Omit<ComponentProps<'article'>, keyof ListCardProps | 'children' | 'ref'>;

/** The usual grey text is too pale on a coloured card. */
const QUIET_WORDS_ON_COLOR = '[--color-muted:color-mix(in_oklab,var(--color-ink)_80%,transparent)]';

/** A row as one Board View shows it. */
export function BoardCard(props: BoardCardProps) {
  // The order of the attributes below matters. Because rest follows data-test, GroupCard can set
  // its own value there, but onClick and the data attributes of the card come after rest and
  // cannot be replaced. The className is taken out and merged last.
  const { card, view, browseMode, onOpen, onStep, className, ...rest } = props;
  // The Board View is renamed, because view already means the row state here.
  const { key, row, title, color, view: boardView } = card;
  // A card in the trash gets no click handler, no pointer cursor and no focus outline.
  const opens = view !== 'trash';
  // Worked out once, because both the fixed height of the article and its content depend on it.
  const drawsBody = cardDrawsBody(browseMode, row.shows_body);
  return (
    <article
      data-test="board-card"
      {...rest}
      data-card={key}
      data-row-id={row.id}
      onClick={opens ? () => onOpen(row, boardView) : undefined}
      className={cn(
        'group/card relative flex min-w-0 flex-col gap-2 rounded-xl border p-3.5 shadow-sm transition-shadow hover:shadow-md',
        color ? [OPTION_COLOR_CARD_CLASSES[color], QUIET_WORDS_ON_COLOR] : OPTION_COLOR_CARD_PLAIN,
        opens &&
          'cursor-pointer has-[>.sr-only:focus-visible]:outline-2 has-[>.sr-only:focus-visible]:outline-primary',
        !browseMode.autoHeight && fixedHeightClass(drawsBody),
        className,
      )}
    >
      <CardContent
        row={row}
        view={view}
        title={title}
        viewName={boardView.name}
        color={color}
        autoHeight={browseMode.autoHeight}
        drawsBody={drawsBody}
        onStep={onStep}
      />
    </article>
  );
}

/**
 * Builds on CardStepsProps, because the content passes row, view and onStep on to the action
 * buttons.
 */
interface CardContentProps extends CardStepsProps, Pick<DrawnCard, 'title' | 'color'> {
  viewName: string;
  autoHeight: boolean;
  drawsBody: boolean;
}

/**
 * Returns a fragment, so the hidden button becomes a direct child of the article. The article's
 * focus outline looks for exactly such a child, so a wrapping element here would leave keyboard
 * users without a visible focus.
 */
function CardContent(props: CardContentProps) {
  const { row, view, title, viewName, color, autoHeight, drawsBody, onStep } = props;
  // Depends on whether the body is drawn as well, so the same title can lead to different
  // headings. Without one, an openable card gets the hidden button instead.
  const heading = cardHeadingOf(title, drawsBody);
  const { isShared, sharedBy } = cardMarksOf(row);
  const opens = view !== 'trash';
  // Built from the row id and not from the card's key, so it does not change with the view that
  // shows the row.
  const focusKey = `card-${row.id}`;
  const lines = headingLinesClass({ drawsBody, autoHeight });
  // The test is on the title, not on the heading. A title of spaces only is trimmed to nothing, so
  // whatever heading stands in for it appears muted.
  const headingClass = cn(
    'min-w-0 flex-1 text-left font-semibold wrap-anywhere',
    !title.trim() && 'text-muted',
  );

  // With automatic height, the body is cut off at max-h-56, which is 14rem. The fade starts at
  // top-50, or 12.5rem, and is 1.5rem high, so it ends exactly at the cut. A body of 10rem ends
  // before the fade starts, and overflow-hidden keeps the fade out of sight. These three classes
  // have to change together.
  return (
    <>
      {/* A press on either button also reaches the card, which handles it. The buttons exist for the keyboard. */}
      {heading === '' && opens && (
        <button type="button" data-focus-key={focusKey} className="sr-only">
          {CARD_WORDS.untitled}
        </button>
      )}
      {(heading !== '' || isShared) && (
        <div className="flex shrink-0 items-start gap-2">
          {heading !== '' && opens && (
            <button
              type="button"
              dir="auto"
              data-test="board-card-title"
              data-focus-key={focusKey}
              className={cn(headingClass, 'cursor-pointer')}
            >
              <span className={lines}>{heading}</span>
            </button>
          )}
          {heading !== '' && !opens && (
            <p dir="auto" data-test="board-card-title" className={headingClass}>
              <span className={lines}>{heading}</span>
            </p>
          )}
          {isShared && (
            <span
              role="img"
              aria-label={CARD_WORDS.shared}
              data-tip={CARD_WORDS.shared}
              className="ml-auto text-muted"
            >
              <Icon name="share" />
            </span>
          )}
        </div>
      )}
      {drawsBody && (
        <div
          data-test="board-card-body"
          // The bullets of a list reach a little over its edge.
          className={cn(
            'relative -mx-1 overflow-hidden px-1',
            autoHeight ? 'max-h-56 shrink-0' : 'min-h-0 flex-1',
          )}
        >
          <BoardPreview content={row.content ?? null} className="text-ink/80" />
          <div
            aria-hidden
            className={cn(
              'absolute inset-x-0 h-6 bg-linear-to-t',
              // A card with the height of its body needs the fade only if the body is cut off. So it is at a position
              // that only such a body reaches.
              autoHeight ? 'top-50' : 'bottom-0',
              color ? OPTION_COLOR_FADE_CLASSES[color] : 'from-surface-2',
            )}
          />
        </div>
      )}
      <div className="mt-auto flex shrink-0 items-end gap-2">
        <div className="min-w-0 flex-1 space-y-1">
          {viewName && (
            <Pill
              data-test="board-card-view"
              className={cn('block w-fit max-w-full truncate', color && 'text-ink')}
            >
              {viewName}
            </Pill>
          )}
          {sharedBy && <p className="truncate text-xs text-muted">{sharedBy}</p>}
        </div>
        <CardSteps row={row} view={view} onStep={onStep} />
      </div>
    </>
  );
}

interface CardStepsProps extends Pick<CardSettings, 'view' | 'onStep'> {
  /**
   * Each click passes this row to onStep along with the chosen step.
   */
  row: CustomDataRow;
}

/**
 * Without onStep, the buttons are hidden but keep their space, and they cannot be focused. Clicks
 * stop at the surrounding div, so neither an action nor a near miss between two buttons opens the
 * card.
 */
function CardSteps({ row, view, onStep }: CardStepsProps) {
  // Only null means not pinned.
  const isPinned = row.pinned_at !== null;
  return (
    <div
      data-test="board-card-steps"
      className={cn(
        '-mr-1.5 -mb-1.5 flex shrink-0 cursor-default hover-tool transition-opacity group-hover/card:hover-tool-shown focus-within:hover-tool-shown',
        // The card keeps its height when the connection is lost or comes back.
        !onStep && 'invisible',
      )}
      onClick={(event) => event.stopPropagation()}
    >
      {cardStepsOf(row, view).map((step) => {
        // The words and the icon are both looked up with isPinned, so a pinned row can show a
        // different label and icon for the same step.
        const words = CARD_STEP_WORDS[step](isPinned);
        return (
          <IconButton
            key={step}
            label={words}
            data-tip={words}
            data-step={step}
            tone={step === 'forceDelete' ? 'danger' : 'plain'}
            className={cn(step === 'togglePin' && isPinned && 'text-ink')}
            onClick={() => onStep?.(step, row)}
          >
            <Icon name={STEP_ICONS[step](isPinned)} />
          </IconButton>
        );
      })}
    </div>
  );
}
