/*
 * Draws one field of the sort menu as a line with a grip for dragging and a select for its
 * direction. The lines share one `DragList`: each reports drags with its own index, and
 * `useDragRow` tells it whether to fade or to draw a drop marker. A new direction goes to
 * `onDirection`, and the line itself stores nothing.
 */
import { cn } from '@velmora/core/look/cn';
import { NO_SORT_WORD, SORT_DIRECTION_WORDS } from '@velmora/core/custom-table/row-order/sort-kind';
import type { SortDirection } from '@velmora/core/custom-table/row-order/sort-line';
import type { SortOffer } from '@velmora/core/custom-table/row-order/sort-offers';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { directionOptions } from './direction-options';

interface SortLineRowProps {
  offer: SortOffer;
  /**
   * Null if the rows are not sorted by this field. The line is still drawn and can be dragged.
   */
  direction: SortDirection | null;
  /** True if this field cannot sort too, because the maximum number of fields already does. */
  isLocked: boolean;
  /**
   * Must be the same object for every line of the menu, since a drag starts on one line and ends
   * on another.
   */
  drag: DragList;
  /** The position of the line among the `count` lines of the menu. */
  index: number;
  /**
   * Needed to know the last line, which alone can show a marker below itself; a drop before a line
   * is marked above it.
   */
  count: number;
  onDirection: (direction: SortDirection | null) => void;
}

/** One line of the 排序 menu. */
export function SortLineRow({
  offer,
  direction,
  isLocked,
  drag,
  index,
  count,
  onDirection,
}: SortLineRowProps) {
  const { dragging, dropTarget, dropLast } = useDragRow(drag, index, count);
  return (
    <li
      data-test="sort-line"
      data-key={offer.key}
      onDragOver={(event) => drag.over(event, index)}
      onDrop={drag.drop}
      className={cn('relative flex items-center gap-2', dragging && 'opacity-40')}
    >
      {dropTarget && <DropMarker axis="y" side="before" />}
      <DragGrip onDragStart={(event) => drag.start(event, index)} />
      <span className="min-w-0 flex-1 truncate">{offer.label}</span>
      <div className="w-36 shrink-0">
        <SelectGroup
          aria-label={offer.label}
          value={direction ?? ''}
          options={[
            { value: '', label: NO_SORT_WORD },
            ...directionOptions(SORT_DIRECTION_WORDS[offer.kind]),
          ]}
          disabled={isLocked}
          onChange={(picked) => {
            // The empty option stands for no sorting and becomes null here, so `onDirection` never
            // gets an empty string.
            const next = (picked || null) as SortDirection | null;
            // Picking the current choice again is no change and must not be reported as one.
            if (next !== direction) onDirection(next);
          }}
        />
      </div>
      {dropLast && <DropMarker axis="y" side="after" />}
    </li>
  );
}
