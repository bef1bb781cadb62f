import { cn } from '@velmora/core/look/cn';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import type { ReactNode } from 'react';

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
  const { dragging, dropTarget, dropLast } = useDragRow(drag, index, count);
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
      {dropTarget && <DropMarker axis="y" side="before" />}
      {dropLast && <DropMarker axis="y" side="after" />}
    </div>
  );
}
