/*
 * Draws one view as a row that can be picked, added to the picked ones and dragged. A click on the
 * name or on the row's free space calls `onSelect`, and the checkbox calls `onToggle`. The rows of
 * a group share one `drag` object: the grip starts a drag with this row's `index`, and the row
 * reports the pointer over it with the same `index`.
 */
import { cn } from '@velmora/core/look/cn';
import type { TableView } from '@velmora/core/table-view/table-view';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import { ReadonlyBadge } from '@velmora/ui/status/pill';

interface SidebarViewRowProps {
  view: Pick<TableView, 'id' | 'name' | 'read_only'>;
  /** Whether the view is picked. */
  active: boolean;
  canPickMany: boolean;
  /**
   * Shared by all rows of the group, so `index` must be the position in the same list that the
   * drag was created with.
   */
  drag: DragList;
  /** The position of the view among the `count` views of its group. */
  index: number;
  count: number;
  onSelect: (id: string) => void;
  onToggle: (id: string) => void;
}

/** One view in a sidebar. */
export function SidebarViewRow({
  view: { id, name, read_only: isReadOnly },
  active,
  canPickMany,
  drag,
  index,
  count,
  onSelect,
  onToggle,
}: SidebarViewRowProps) {
  // The place after the last row has no row of its own, so `dropLast` puts a second marker at the
  // lower edge of the last one.
  const { dragging, dropTarget, dropLast } = useDragRow(drag, index, count);
  return (
    <div
      data-test="table-row"
      onClick={({ target, currentTarget }) => {
        // Clicks on the name and the checkbox bubble up to here. Without this check, the name
        // would select twice, and the checkbox would also replace all picked views with this one.
        if (target === currentTarget) onSelect(id);
      }}
      onDragOver={(event) => drag.over(event, index)}
      onDrop={drag.drop}
      className={cn(
        'group/row relative flex min-h-8 cursor-pointer items-center gap-2 rounded-md px-2 text-sm transition-colors',
        // The name is aligned with the first letter of the group's title.
        !canPickMany && 'pl-6',
        active ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
        dragging && 'opacity-40',
      )}
    >
      {dropTarget && <DropMarker axis="y" side="before" tight />}
      {canPickMany && (
        <Checkbox aria-label={`選取${name}`} checked={active} onCheckedChange={() => onToggle(id)} />
      )}
      <button
        type="button"
        data-test="table-row-name"
        aria-current={active || undefined}
        onClick={() => onSelect(id)}
        className="min-w-0 flex-1 cursor-pointer truncate rounded-sm py-1.5 text-left"
      >
        {name}
      </button>
      {isReadOnly && <ReadonlyBadge data-test="table-readonly-badge" />}
      <DragGrip
        testId="view-grip"
        onDragStart={(event) => drag.start(event, index)}
        className="opacity-0 group-hover/row:opacity-100"
      />
      {dropLast && <DropMarker axis="y" side="after" tight />}
    </div>
  );
}
