import {
  groupByPlace,
  placeGroupFoldKey,
  tableFoldPrefix,
  type PlaceProject,
} from '@velmora/core/sharing/place-groups';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { ReactNode } from 'react';
import { TableFoldSection, type TableFoldSectionProps } from './table-fold-section';

export interface TablePlaceGroupsProps extends Pick<
  TableFoldSectionProps,
  'activeIds' | 'canPickMany' | 'onSelect' | 'onToggle' | 'onReorder'
> {
  /** The views in the person's own order. */
  tables: readonly TableView[];
  /** The projects of the person, from the same response as the views. */
  projects: readonly PlaceProject[];
  storagePrefix: TableViewKind;
  /** A row that shows all views. */
  all?: ReactNode;
  className?: string;
}

/** The views in a page's sidebar, with a group for each place. The page stores the list and the picked views. */
export function TablePlaceGroups({
  tables,
  projects,
  storagePrefix,
  all,
  className,
  ...section
}: TablePlaceGroupsProps) {
  const foldPrefix = tableFoldPrefix(storagePrefix);
  return (
    <div className={className}>
      {all}
      {groupByPlace(tables, (view) => view.is_mine, projects).map(({ key, title, rows }) => (
        <TableFoldSection
          {...section}
          key={key}
          title={title}
          tables={rows}
          storageKey={placeGroupFoldKey(foldPrefix, key)}
          data-test="table-group"
          data-test-group={key}
        />
      ))}
    </div>
  );
}
