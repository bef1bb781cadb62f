/*
 * Connects the store of the open row to the modals that display it. The row, its view and its seed
 * come from the store, while the list of tables and the list of views together give the tables
 * offered for new rows. What the person does in the modal goes back to the row box. While a title
 * is being read, RowBeingRead is displayed as well, and closing it stops the reading.
 */
import { heldRows } from '@velmora/core/async/read';
import { tablesOfferedBy, viewsTakingNewRows } from '@velmora/core/table-view/new-row-views';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import {
  useTableList,
  useTableListTables,
  useTableRightsKnown,
} from '@velmora/hooks/custom-table/use-table-list';
import type { RowBox } from '@velmora/hooks/table-view/row-box';
import { listedProjects, listedViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { useQueryClient } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { RowBeingRead } from '../custom-data-modal/row-being-read';
import { RowModalStack } from '../custom-data-modal/row-modal-stack';
import { useUnreadRowToast } from './use-unread-row-toast';

/** The open row of a page of views, and above it the linked rows that were opened from it. */
export function PageRowModal<Kind extends TableViewKind>({
  kind,
  rowBox,
}: {
  kind: Kind;
  /**
   * Functions such as `stopReading`, `saved` and those in `leave` are handed on without their
   * object, so they must work without `this`.
   */
  rowBox: RowBox<Kind>;
}) {
  useUnreadRowToast(rowBox.store);
  const { row, view, seed, openCount, titleBeingRead } = useStore(rowBox.store);
  const client = useQueryClient();
  const tableList = useTableList();
  const tables = useTableListTables(tableList);
  const areRightsKnown = useTableRightsKnown(tableList);
  const { data: list } = useViewList(kind);
  // Until the view list has arrived, `list?.data ?? []` is an empty array, which would look like a
  // page where no table takes new rows. The second argument tells heldRows whether the result
  // counts: a loaded list with unknown rights still gives false.
  const offered = useMemo(
    () =>
      heldRows(
        tablesOfferedBy(viewsTakingNewRows(list?.data ?? [], tables), tables),
        !!list && areRightsKnown,
      ),
    [list, tables, areRightsKnown],
  );
  // Made once, so that RowModalStack gets the same object at each render. Both functions read
  // through the query client when called, but they keep the `kind` of the first render.
  const [views] = useState(() => ({
    listed: () => listedViews(client, kind),
    projects: () => listedProjects(client, kind),
  }));
  return (
    <>
      {titleBeingRead !== null && <RowBeingRead title={titleBeingRead} onClose={rowBox.stopReading} />}
      <RowModalStack
        kind={kind}
        views={views}
        onLinkedRowSaved={rowBox.saved}
        pageBox={
          row && {
            ...seed,
            boxKey: openCount,
            row,
            view,
            tables,
            offered,
            // The count of this opening goes back with the call. If opening 3 reports something
            // after the box has moved on to 4, the call still carries 3.
            onClose: () => rowBox.close(openCount),
            onUpdated: (fresh) => rowBox.updated(fresh, openCount),
            onTogglePin: () => void rowBox.togglePin(),
            onArchive: rowBox.leave.archive,
            onUnarchive: rowBox.leave.unarchive,
            onTrash: rowBox.leave.trash,
          }
        }
      />
    </>
  );
}
