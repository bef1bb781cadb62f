import type { ComponentProps } from 'react';
import { cn } from '@velmora/core/look/cn';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { OFFLINE_VIEW_WORDS } from '@velmora/core/table-view/view-words';
import {
  useActiveViewIds,
  type ViewPickState,
  type ViewPickStore,
} from '@velmora/hooks/table-view/picks/view-pick-store';
import { hasNoStoredViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { SidebarSkeleton } from './sidebar-skeleton';
import { SidebarViewGroups, type SidebarViewGroupsProps } from './sidebar-view-groups';
import { useViewOrderDrag } from './use-view-order-drag';

interface ListedViewsProps extends Pick<
  SidebarViewGroupsProps,
  'all' | 'activeIds' | 'canPickMany' | 'onSelect' | 'onToggle'
> {
  kind: TableViewKind;
  offline: boolean;
}

/** The views in the sidebar of their page, grouped by place. */
export function ListedViews({ kind, offline, ...pick }: ListedViewsProps) {
  const { data: list } = useViewList(kind);
  const reorder = useViewOrderDrag(kind);
  if (!list) return <SidebarSkeleton />;
  if (hasNoStoredViews(list, offline)) {
    return (
      <p data-test="kept-views-empty" className="px-2 py-1 text-muted">
        {OFFLINE_VIEW_WORDS.noneKept(VIEW_WORDS[kind])}
      </p>
    );
  }
  return (
    <SidebarViewGroups
      {...pick}
      views={list.data}
      projects={list.projects}
      isPartial={list.from_device}
      storagePrefix={kind}
      onReorder={reorder}
    />
  );
}

interface PickedViewsProps<View, Scope> extends Pick<ListedViewsProps, 'kind' | 'offline'> {
  pick: ViewPickStore<View, Scope>;
  /** True until it is known which views the address picks. */
  settling: boolean;
  /** The label of the row that picks all views. */
  allWords: string;
}

/**
 * Like `ListedViews`, for a page that can show several views: a press on the name shows only that view, and the
 * checkboxes add and remove views.
 */
export function PickedViews<View, Scope>({
  pick,
  settling,
  allWords,
  ...listed
}: PickedViewsProps<View, Scope>) {
  const pickedIds = useActiveViewIds(pick);
  const { setViewFilter, toggleViewFilter }: ViewPickState<View, Scope> = pick.getState();
  return (
    <ListedViews
      {...listed}
      all={
        <AllViewsRow
          active={pickedIds.length === 0 && !settling}
          data-test="all-views"
          onClick={() => setViewFilter(null)}
        >
          {allWords}
        </AllViewsRow>
      }
      activeIds={pickedIds}
      canPickMany
      onSelect={setViewFilter}
      onToggle={toggleViewFilter}
    />
  );
}

interface AllViewsRowProps extends ComponentProps<'button'> {
  /** Whether all views are shown. */
  active: boolean;
}

/** The first row of a sidebar, which shows all views. */
const AllViewsRow = ({ active, ...button }: AllViewsRowProps) => (
  <button
    {...button}
    type="button"
    aria-current={active || undefined}
    className={cn(
      'flex h-8 w-full cursor-pointer items-center rounded-md px-2 text-left text-sm transition-colors',
      active ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
    )}
  />
);
