import { cn } from '@velmora/core/look/cn';
import { movedItems } from '@velmora/core/drag/drag-list';
import {
  readSectionOrder,
  sectionOrderToSave,
  sectionsInOrder,
  type SectionOrder,
} from '@velmora/core/layout/section-order';
import { usePersistedJson } from '@velmora/hooks/shared/use-persisted-json';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import { SortableSectionBox, type SidebarSection } from './sortable-section-box';

export interface SortableSidebarSectionsProps {
  /** The sections in their default order. */
  sections: readonly SidebarSection[];
  /** The key under which the device stores the person's own order. */
  storageKey: string;
  className?: string;
}

/** A column of sections whose order the person can change by dragging. */
export function SortableSidebarSections({ sections, storageKey, className }: SortableSidebarSectionsProps) {
  const [saved, save] = usePersistedJson<SectionOrder>(storageKey, readSectionOrder);
  const byKey = new Map(sections.map((section) => [section.key, section]));
  const order = sectionsInOrder([...byKey.keys()], saved);
  const drag = useDragList(
    {
      nested: true,
      onDrop(from, to) {
        const moved = movedItems(order, from, to);
        if (moved) save(sectionOrderToSave(moved, saved));
      },
    },
    order,
  );

  return (
    <div
      // The padding leaves room for the drop marks before the first and after the last section, which a scrolling
      // column would cut off.
      className={cn('py-2', className)}
      onDragOver={drag.overGap}
      onDrop={drag.drop}
    >
      {order.map((key, index) => (
        <SortableSectionBox
          key={key}
          section={byKey.get(key)!}
          drag={drag}
          index={index}
          count={order.length}
        />
      ))}
    </div>
  );
}
