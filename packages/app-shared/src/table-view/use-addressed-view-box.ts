/*
 * Joins the page's address with the loaded lists and hands both to `useViewSettingBox`. The path
 * names the view and the query names the tab, so a change of either gives the dialog new input.
 */
import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { viewSettingTab } from '@velmora/core/table-view/view-setting-path';
import { useTableList, useTableListLoaded } from '@velmora/hooks/custom-table/use-table-list';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useLocation } from 'react-router';
import { useViewSettingBox, type ViewSettingBox } from './use-view-setting-box';

/** The settings dialog of the view in the page's address. Its tables and views are read once for all pages. */
export function useAddressedViewBox<Kind extends TableViewKind>(
  page: Kind,
  homePath: () => string,
): ViewSettingBox<TableView<Kind>> {
  const { pathname, search } = useLocation();
  const path = readPagePath(page, pathname);
  const { data: list } = useViewList(page);
  const isTableListLoaded = useTableListLoaded(useTableList());
  // `addressed` is null on any path that is not a settings path. `views` is also empty while the
  // list loads, so `ready` tells a view that is not read yet from one that does not exist. It
  // waits for the tables as well.
  return useViewSettingBox({
    page,
    addressed: path.kind === 'setting' ? { viewId: path.viewId, tab: viewSettingTab(search) } : null,
    views: list?.data ?? [],
    ready: list !== undefined && isTableListLoaded,
    homePath,
  });
}
