import { movedItems } from '@velmora/core/drag/drag-list';
import type { TableView } from '@velmora/core/table-view/table-view';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import type { ComponentProps } from 'react';
import { SidebarFoldGroup } from '../layout/sidebar-fold-group';
import { SidebarViewRow } from './sidebar-view-row';

export interface SidebarViewGroupProps extends Omit<
  ComponentProps<'section'>,
  'title' | 'onSelect' | 'onToggle'
> {
  title: string;
  views: readonly TableView[];
  activeIds: readonly string[];
  storageKey: string;
  defaultCollapsed?: boolean;
  /** Whether each view has a checkbox. */
  canPickMany?: boolean;
  /** Shows only this view. */
  onSelect: (id: string) => void;
  /** Adds the view to the shown ones, or removes it. */
  onToggle: (id: string) => void;
  /** Called with the ids of the group's views in their new order. */
  onReorder: (ids: string[]) => void;
}

/** One group of views. Each group is a separate list, because a view cannot be dragged to another place. */
export function SidebarViewGroup({
  views,
  activeIds,
  canPickMany = false,
  onSelect,
  onToggle,
  onReorder,
  ...group
}: SidebarViewGroupProps) {
  const ids = views.map(({ id }) => id);
  const drag = useDragList(
    {
      onDrop(from, to) {
        const moved = movedItems(ids, from, to);
        if (moved) onReorder(moved);
      },
    },
    ids,
  );
  return (
    <SidebarFoldGroup {...group} count={views.length}>
      {views.map((view, index) => (
        <SidebarViewRow
          key={view.id}
          view={view}
          active={activeIds.includes(view.id)}
          canPickMany={canPickMany}
          drag={drag}
          index={index}
          count={views.length}
          onSelect={onSelect}
          onToggle={onToggle}
        />
      ))}
    </SidebarFoldGroup>
  );
}
