import {
  groupByPlace,
  placeGroupFoldKey,
  tableFoldPrefix,
  type PlaceProject,
} from '@velmora/core/sharing/place-groups';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useRef, type ReactNode } from 'react';
import { useOpenRowInView } from '../layout/use-open-row-in-view';
import { SidebarViewGroup, type SidebarViewGroupProps } from './sidebar-view-group';

export interface SidebarViewGroupsProps extends Pick<
  SidebarViewGroupProps,
  'activeIds' | 'canPickMany' | 'onSelect' | 'onToggle' | 'onReorder'
> {
  /** The views in the person's own order. */
  views: readonly TableView[];
  /** The projects of the person, from the same response as the views. */
  projects: readonly PlaceProject[];
  storagePrefix: TableViewKind;
  /** True for the views that the device has stored. The site may have more, so no group may say that it is empty. */
  isPartial?: boolean;
  /** A row that shows all views. */
  all?: ReactNode;
  className?: string;
}

/** The views in a page's sidebar, with a group for each place. The page stores the list and the picked views. */
export function SidebarViewGroups({
  views,
  projects,
  storagePrefix,
  isPartial = false,
  all,
  className,
  ...section
}: SidebarViewGroupsProps) {
  const foldPrefix = tableFoldPrefix(storagePrefix);
  const groups = groupByPlace(views, (view) => view.is_mine, projects);
  const shown = isPartial ? groups.filter(({ rows }) => rows.length > 0) : groups;
  const list = useRef<HTMLDivElement>(null);
  useOpenRowInView(
    list,
    section.activeIds.filter((id) => views.some((view) => view.id === id)),
  );
  return (
    <div ref={list} className={className}>
      {all}
      {shown.map(({ key, title, rows }) => (
        <SidebarViewGroup
          {...section}
          key={key}
          title={title}
          views={rows}
          storageKey={placeGroupFoldKey(foldPrefix, key)}
          data-test="table-group"
          data-test-group={key}
        />
      ))}
    </div>
  );
}
