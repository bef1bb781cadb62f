import { cn } from '@velmora/core/look/cn';
import { dropSideOf } from '@velmora/core/drag/drag-list';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';

export interface SidebarSection {
  key: string;
  /** Renders the section with the grip in its header, or nothing. */
  render: (grip: ReactNode) => ReactNode;
}

export interface SortableSectionBoxProps {
  section: SidebarSection;
  drag: DragList;
  /** The position of the section among the `count` visible ones. */
  index: number;
  count: number;
}

export function SortableSectionBox({ section, drag, index, count }: SortableSectionBoxProps) {
  const { dragging, dropLast } = useDragRow(drag, index, count);
  // The marker is drawn on the section under the pointer, because its neighbour may be empty. An empty section takes up no
  // room, which a marker would change.
  const side = useStore(drag.store, (state) => dropSideOf(state, index)) ?? (dropLast ? 'after' : null);
  const grip = (
    <DragGrip
      testId="section-grip"
      onDragStart={(event) => drag.start(event, index)}
      className="opacity-0 group-hover/section:opacity-100"
    />
  );

  return (
    <div
      data-test="sidebar-section"
      data-section-key={section.key}
      // This runs in the capture phase, because rows that can be dragged themselves would otherwise treat a dragged
      // section as a row. Other drags are ignored.
      onDragOverCapture={(event) => drag.over(event, index)}
      onDropCapture={drag.drop}
      className={cn('group/section relative empty:hidden', dragging && 'opacity-40')}
    >
      {section.render(grip)}
      {side && <DropMarker axis="y" side={side} />}
    </div>
  );
}
