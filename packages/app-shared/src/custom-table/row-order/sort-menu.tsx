/*
 * Shows the order of a page as a list of rows, with an optional grouping part below. The order
 * itself is not kept here: a new direction, a move or a clear goes out through the callbacks of
 * `sort`, and the rows change once new `lines` come in. Offers and lines are joined by key, and
 * the drag list works on the same keys in the same sequence as the rows.
 */
import {
  activeSortLineCount,
  canSortMore,
  type SortDirection,
  type SortLine,
} from '@velmora/core/custom-table/row-order/sort-line';
import { SORT_MENU_WORDS } from '@velmora/core/custom-table/row-order/sort-menu-words';
import type { SortOffer } from '@velmora/core/custom-table/row-order/sort-offers';
import type { PopoverFocus } from '@velmora/hooks/shared/popover-focus';
import { Button } from '@velmora/ui/button/button';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import { GroupingSection, type GroupingSectionProps } from './grouping-section';
import { SortLineRow } from './sort-line-row';

export interface SortMenuProps {
  sort: {
    offers: readonly SortOffer[];
    /** Each field once. The first one that sorts is the most important. */
    lines: readonly SortLine[];
    /**
     * Null means that the field does not sort. Such a line can still be in `lines`, and its row is
     * still shown.
     */
    onDirection: (key: string, direction: SortDirection | null) => void;
    /** `to` is the index of the line before which it is moved, or the number of lines. */
    onMove: (from: number, to: number) => void;
    onClear: () => void;
  };
  grouping?: GroupingSectionProps;
  focus: PopoverFocus;
}

/** The menu with the order and the grouping of a page. The page stores both. */
export function SortMenu({ sort, grouping, focus }: SortMenuProps) {
  const { offers, lines, onDirection, onMove, onClear } = sort;
  // Locks just the lines whose direction is null. A line that already sorts stays usable at the
  // limit, so that it can be switched off to make room.
  const isFull = !canSortMore(lines);
  // With the lines a, b and c, moving c to the front calls `onMove(2, 0)`, and moving a to the end
  // calls `onMove(0, 3)`.
  const drag = useDragList(
    { onDrop: onMove },
    lines.map(({ key }) => key),
  );

  return (
    <div
      ref={focus.holdMenu}
      role="group"
      aria-label={SORT_MENU_WORDS.sort}
      tabIndex={-1}
      onKeyDown={focus.onMenuKeyDown}
      className="flex flex-col gap-2 p-3 outline-none"
    >
      <MenuTitle>{SORT_MENU_WORDS.sort}</MenuTitle>
      <ul className="flex flex-col gap-2" onDragOver={drag.overGap} onDrop={drag.drop}>
        {lines.map((line, index) => {
          // A line without an offer gets no row. `index` and `count` still include it, because
          // `onMove` speaks of positions in `lines` and not of visible rows.
          const offer = offers.find(({ key }) => key === line.key);
          return (
            offer && (
              <SortLineRow
                key={line.key}
                offer={offer}
                direction={line.direction}
                isLocked={isFull && line.direction === null}
                drag={drag}
                index={index}
                count={lines.length}
                onDirection={(direction) => onDirection(line.key, direction)}
              />
            )
          );
        })}
      </ul>
      {isFull && <p className="text-xs text-muted">{SORT_MENU_WORDS.mostLines}</p>}
      {grouping && (
        <>
          <hr className="-mx-3 my-1 border-line" />
          <MenuTitle>{SORT_MENU_WORDS.group}</MenuTitle>
          <GroupingSection {...grouping} />
        </>
      )}
      <Button
        variant="link"
        disabled={activeSortLineCount(lines) === 0}
        onClick={() => {
          onClear();
          // The button is disabled now, and would lose the focus.
          focus.focusMenu();
        }}
        className="self-end"
      >
        {SORT_MENU_WORDS.clear}
      </Button>
    </div>
  );
}

const MenuTitle = ({ children }: { children: string }) => (
  <h2 className="text-xs font-semibold text-muted">{children}</h2>
);
