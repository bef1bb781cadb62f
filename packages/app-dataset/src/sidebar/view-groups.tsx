/*
 * Lists views as buttons in foldable groups. `groupByPlace` sorts the views into groups by whether
 * they are the person's own and by the given projects. Each group shows its count and has its own
 * storage key for folding. Pressing a button just reports the id, and the caller answers with new
 * `activeIds`.
 */
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import { cn } from '@velmora/core/cn';
import {
  groupByPlace,
  placeGroupFoldKey,
  tableFoldPrefix,
  type PlaceProject,
} from '@velmora/core/sharing/place-groups';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { SIDEBAR_IDLE_CLASS, SIDEBAR_ITEM_CLASS } from '@velmora/ui/navigation/sidebar-nav';

interface ViewGroupsProps {
  tables: readonly DatasetView[];
  projects: readonly PlaceProject[];
  /**
   * An id found here gets both the active colors and `aria-current`. Otherwise that attribute is
   * left out, not set to false.
   */
  activeIds: readonly string[];
  onSelect: (id: string) => void;
}

export function ViewGroups({ tables, projects, activeIds, onSelect }: ViewGroupsProps) {
  // The group's `key` is also part of the storage key, so a changed key would lose the stored fold
  // state of that group.
  return groupByPlace(tables, (view) => view.is_mine, projects).map(({ key, title, rows }) => (
    <SidebarFoldGroup
      key={key}
      title={title}
      count={rows.length}
      storageKey={placeGroupFoldKey(tableFoldPrefix('dataset'), key)}
    >
      {rows.map(({ id, name }) => (
        <button
          key={id}
          type="button"
          aria-current={activeIds.includes(id) || undefined}
          onClick={() => onSelect(id)}
          className={cn(
            SIDEBAR_ITEM_CLASS,
            activeIds.includes(id) ? 'bg-primary-wash text-primary-ink' : SIDEBAR_IDLE_CLASS,
          )}
        >
          <span className="truncate">{name}</span>
        </button>
      ))}
    </SidebarFoldGroup>
  ));
}
