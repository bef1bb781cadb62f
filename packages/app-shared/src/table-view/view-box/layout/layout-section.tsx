/*
 * Builds the 視圖欄位 section of a view's settings. One part is created per call and shared by `write`
 * and the panel, so what is changed in the panel is what gets written.
 */
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { LAYOUT_TAB } from '@velmora/core/table-view/view-setting-path';
import { followedOnTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import { createFieldLayoutPart } from '@velmora/hooks/table-view/settings-box/layout/field-layout-part';
import type { ViewBoxParts, ViewBoxSection } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { viewBoxCanEdit } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { FieldLayoutPanel } from './field-layout-panel';

/** The 視圖欄位 section: which fields a row's dialog shows, in which order and how wide. */
export function layoutSection<Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> {
  const part = createFieldLayoutPart(basis);
  const fields = followedOnTab(basis.fields, basis.tab, LAYOUT_TAB);
  return {
    tab: { value: LAYOUT_TAB, label: '視圖欄位', icon: 'layout' },
    part,
    write: part.write,
    // The right to edit is worked out from `live` each time the panel is drawn, so a changed right
    // takes effect without a new part.
    panel: (live) => <FieldLayoutPanel part={part} fields={fields} readonly={!viewBoxCanEdit(live)} />,
  };
}
