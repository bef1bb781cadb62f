/*
 * Makes the section of the settings box that sets the grid's columns. One part is created from the
 * opened view, its table and the fields. The same part is drawn by the panel and supplies `write`
 * for saving.
 */
import { columnListFieldsOf } from '@velmora/core/dataset/column-list/column-list-fields';
import { LAYOUT_TAB } from '@velmora/core/table-view/view-setting-path';
import { createColumnListPart } from '@velmora/hooks/dataset/columns/column-list-part';
import { followedOnTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import type { ViewBoxParts, ViewBoxSection } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { viewBoxCanEdit } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { ColumnListPanel } from './column-list-panel';

/** The 資料集列表 section: which columns the grid has, and in which order. It is below the layout of a row's dialog. */
export function columnListSection({ basis }: ViewBoxParts<'dataset'>): ViewBoxSection<'dataset'> {
  const { openedView, openedTable, fields, canEdit } = basis;
  // Only the panel gets this store, which depends on the open tab. The part below reads `fields`
  // directly, so it has the current fields on any tab.
  const shownFields = followedOnTab(fields, basis.tab, LAYOUT_TAB);
  const part = createColumnListPart({
    view: openedView,
    openedTable,
    fields: { store: fields, read: () => columnListFieldsOf(fields.getState()) },
    canEdit,
  });
  return {
    tab: { value: LAYOUT_TAB, label: '視圖欄位', icon: 'layout' },
    part,
    write: part.write,
    // Whether the panel is readonly is worked out from `live` each time it is drawn, while the
    // part got `canEdit` once, when it was created.
    panel: (live) => <ColumnListPanel part={part} fields={shownFields} readonly={!viewBoxCanEdit(live)} />,
  };
}
