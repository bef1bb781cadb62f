/*
 * Draws a flat list of pages as a foldable section of the sidebar. The kind determines the title,
 * the fold state and whether rows open, and also which actions each row gets. The actions are
 * built once for the section and spread into its rows, while the permission to use them is decided
 * for each row by `can_trash`.
 */
import { RowsInView } from '@velmora/app-shared/layout/rows-in-view';
import { SidebarFoldGroup } from '@velmora/app-shared/layout/sidebar-fold-group';
import type { FlatPageRow } from '@velmora/core/document/tree/page-rows';
import { flatSection, type FlatSectionKind } from '@velmora/core/document/tree/sidebar-sections';
import type { OpenPageStore } from '@velmora/hooks/document/open-page/open-page-store';
import type { SidebarActions } from '@velmora/hooks/document/sidebar/sidebar-actions';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { useMemo, type ReactNode } from 'react';
import { SidebarFlatRow, type FlatRowActions } from './sidebar-flat-row';

export interface SidebarFlatSectionProps {
  kind: FlatSectionKind;
  items: readonly FlatPageRow[];
  /**
   * Until this is true, the heading shows no count, because a 0 would claim that the list is
   * empty.
   */
  isRead: boolean;
  openPage: OpenPageStore;
  /** Null while offline. */
  actions: SidebarActions | null;
  /**
   * Passed on unchanged to the heading's fold group.
   */
  grip: ReactNode;
}

/** One of the sections 最愛, 最近編輯, 封存 and 已刪除. */
export function SidebarFlatSection({
  kind,
  items,
  isRead,
  openPage,
  actions,
  grip,
}: SidebarFlatSectionProps) {
  const { title, foldKey, defaultCollapsed, opensRows } = flatSection(kind);
  // While offline this is null, and spreading null adds no props, so the rows lose their buttons.
  // The memo keeps the handlers the same between renders, which lets the memoized rows skip
  // rendering.
  const rowActions = useMemo(() => actions && flatRowActions(kind, actions), [kind, actions]);
  return (
    <SidebarFoldGroup
      data-test={`sidebar-${kind}`}
      title={title}
      count={isRead ? items.length : undefined}
      storageKey={foldKey}
      defaultCollapsed={defaultCollapsed}
      grip={grip}
    >
      <TooltipBox>
        <div className="pb-2 pl-1">
          <RowsInView rows={items}>
            {(row) => (
              <SidebarFlatRow
                key={row.id}
                row={row}
                openable={opensRows}
                openPage={openPage}
                mayAct={row.can_trash}
                {...rowActions}
              />
            )}
          </RowsInView>
        </div>
      </TooltipBox>
    </SidebarFoldGroup>
  );
}

/**
 * Pages in 'favorite' and 'recent' get no buttons, those in 'archived' can only be restored, and
 * the remaining kind also offers the permanent deletion. The kind goes along to `bringBack`, which
 * needs it beside the row.
 */
function flatRowActions(kind: FlatSectionKind, actions: SidebarActions): FlatRowActions {
  if (kind === 'favorite' || kind === 'recent') return {};
  const onRestore = (row: FlatPageRow) => actions.bringBack(row, kind);
  return kind === 'archived'
    ? { onRestore }
    : { onRestore, onForceDelete: (row) => actions.forceDelete(row) };
}
