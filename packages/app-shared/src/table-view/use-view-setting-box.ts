import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewSettingPath, viewSettingTab } from '@velmora/core/table-view/view-setting-path';
import { useTableList, useTableListLoaded } from '@velmora/hooks/custom-table/use-table-list';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useLocation } from 'react-router';
import { useAddressWriter } from '../address/use-address-writer';
import { useOpenedItem } from './use-opened-item';

export interface ViewSettingBox<View> {
  /** The view whose settings are open. */
  viewBeingEdited: View | null;
  openTab: string | null;
  open(view: Pick<TableView, 'id'>): void;
  close(): void;
}

/**
 * Connects the settings of a view with the page's address, which alone decides whether they are open. `homePath` returns
 * the address of the page with its current view.
 */
export function useViewSettingBox<Kind extends TableViewKind>(
  page: Kind,
  homePath: () => string,
): ViewSettingBox<TableView<Kind>> {
  const writer = useAddressWriter();
  const { pathname, search } = useLocation();
  const path = readPagePath(page, pathname);
  const viewId = path.kind === 'setting' ? path.viewId : null;
  const { data: list } = useViewList(page);
  const isTableListLoaded = useTableListLoaded(useTableList());
  const named = isTableListLoaded ? list?.data.find(({ id }) => id === viewId) : undefined;
  return {
    viewBeingEdited: useOpenedItem(named ?? null, viewId),
    openTab: viewId === null ? null : viewSettingTab(search),
    open: ({ id }) => writer.write(viewSettingPath(page, id), { replace: false }),
    close: () => writer.write(homePath(), { replace: false }),
  };
}
