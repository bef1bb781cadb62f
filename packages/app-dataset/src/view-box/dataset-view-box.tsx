/*
 * Draws the shared settings dialog for a dataset and adds one section to it, for the columns of
 * the grid. The shared `ViewBox` calls `extend` with its standard setup and the parts of the
 * opened box. The section built from them joins the state of the column list, its write and its
 * panel.
 */
import {
  ViewBox,
  type KindViewBoxProps,
  type ViewBoxExtension,
} from '@velmora/app-shared/table-view/view-box/view-box';
import { columnListFieldsOf } from '@velmora/core/dataset/column-list/column-list-fields';
import { LAYOUT_TAB } from '@velmora/core/table-view/view-setting-path';
import { createColumnListPart } from '@velmora/hooks/dataset/columns/column-list-part';
import { withSectionAfter } from '@velmora/hooks/table-view/settings-box/box-section';
import { followedOnTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import type { ViewBoxParts, ViewBoxSection } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { viewBoxCanEdit } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { ColumnListPanel } from './column-list-panel';

const DATASET_VIEW_BOX: ViewBoxExtension<'dataset'> = {
  extend: (standard, parts) => withSectionAfter(standard, columnListSection(parts)),
};

/** The settings of one dataset. */
const DatasetViewBox = (props: KindViewBoxProps<'dataset'>) => (
  <ViewBox {...props} kind="dataset" extension={DATASET_VIEW_BOX} />
);

export default DatasetViewBox;

/** The 資料集列表 section: which columns the grid has, and in which order. It is below the layout of a row's dialog. */
function columnListSection({ basis }: ViewBoxParts<'dataset'>): ViewBoxSection<'dataset'> {
  const { openedView, openedTable, fields, canEdit } = basis;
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
    // Whether the panel is read-only follows the live state, while the part above was given
    // `canEdit` from the opening.
    panel: (live) => <ColumnListPanel part={part} fields={shownFields} readonly={!viewBoxCanEdit(live)} />,
  };
}
