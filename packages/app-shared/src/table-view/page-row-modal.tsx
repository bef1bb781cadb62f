import { heldRows } from '@velmora/core/async/read';
import { tablesOfferedBy, viewsTakingNewRows } from '@velmora/core/table-view/new-row-views';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import {
  useTableList,
  useTableListTables,
  useTableRightsKnown,
} from '@velmora/hooks/custom-table/use-table-list';
import type { UnreadLink } from '@velmora/hooks/table-view/link-requests';
import { listedProjects, listedViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import type { StoreApi } from 'zustand';
import {
  RowModalStack,
  type RowModalPageBox,
  type RowModalStackProps,
} from '../custom-data-modal/row-modal-stack';
import { useUnreadRowToast } from './use-unread-row-toast';

interface PageRowModalProps extends Pick<RowModalStackProps, 'onLinkedRowSaved'> {
  kind: TableViewKind;
  /** The store with the open row of the page. */
  rowBox: Pick<StoreApi<UnreadLink>, 'getState' | 'getInitialState' | 'subscribe'>;
  /** Null if no row is open. */
  box: Omit<RowModalPageBox, 'tables' | 'offered'> | null;
}

/** The open row of a page of views, and above it the linked rows that were opened from it. */
export function PageRowModal({ kind, rowBox, box, onLinkedRowSaved }: PageRowModalProps) {
  useUnreadRowToast(rowBox);
  const client = useQueryClient();
  const tableList = useTableList();
  const tables = useTableListTables(tableList);
  const areRightsKnown = useTableRightsKnown(tableList);
  const { data: list } = useViewList(kind);
  const offered = useMemo(
    () =>
      heldRows(
        tablesOfferedBy(viewsTakingNewRows(list?.data ?? [], tables), tables),
        !!list && areRightsKnown,
      ),
    [list, tables, areRightsKnown],
  );
  const [views] = useState(() => ({
    listed: () => listedViews(client, kind),
    projects: () => listedProjects(client, kind),
  }));
  return (
    <RowModalStack
      kind={kind}
      views={views}
      onLinkedRowSaved={onLinkedRowSaved}
      pageBox={box && { ...box, tables, offered }}
    />
  );
}
