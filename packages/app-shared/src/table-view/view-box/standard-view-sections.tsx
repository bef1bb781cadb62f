/*
 * Puts together the sections of a view's settings box. Most functions here create a part from the
 * shared `basis` and return it with a tab, a `write` and a panel that all use this same part, so
 * edits in the panel end up in what is written. The parts live as long as the returned sections,
 * and a second call would start with new ones. The sections for sharing and for 匯入匯出 have no part
 * and write nothing.
 */
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import {
  BASIC_TAB,
  FIELD_PERMISSION_TAB,
  FIELDS_TAB,
  LAYOUT_TAB,
  PERMISSION_TAB,
  SHARE_TAB,
  TRANSFER_TAB,
} from '@velmora/core/table-view/view-setting-path';
import { followedOnTab, type BoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import { createFieldsPart } from '@velmora/hooks/table-view/settings-box/fields-part';
import { createFieldLayoutPart } from '@velmora/hooks/table-view/settings-box/layout/field-layout-part';
import type { ViewBoxParts, ViewBoxSection } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { createFieldPermissionPart } from '@velmora/hooks/table-view/settings-box/permission/field-permission-part';
import { createViewPermissionPart } from '@velmora/hooks/table-view/settings-box/permission/view-permission-part';
import { createViewTemplateSharePart } from '@velmora/hooks/table-view/settings-box/permission/view-template-share-part';
import { viewBoxCanEdit } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { TableTransferTab } from '../../custom-table/transfer/table-transfer-tab';
import { BasicSectionPanel } from '../settings-box/basic-section-panel';
import { FieldChangeDialog } from './field-change-dialog';
import { FieldPermissionPanel } from './field-permission/field-permission-panel';
import { FieldsSectionPanel } from './fields-section-panel';
import { FieldLayoutPanel } from './layout/field-layout-panel';
import { PermissionSectionPanel } from './permission-section-panel';
import { TemplateShareSectionPanel } from './sharing/template-share-section-panel';
import { ViewPublicSection } from './sharing/view-public-section';

/** The settings sections of every kind of view, in the order of the tabs. */
export const standardViewSections = <Kind extends TableViewKind>(
  parts: ViewBoxParts<Kind>,
): ViewBoxSection<Kind>[] => [
  basicSection(parts),
  fieldsSection(parts),
  layoutSection(parts),
  fieldPermissionSection(parts),
  ...permissionSections(parts),
  shareSection(parts),
  transferSection(parts),
];

/**
 * The part already exists in `parts`, unlike those of the other sections, which are created here.
 */
const basicSection = <Kind extends TableViewKind>(parts: ViewBoxParts<Kind>): ViewBoxSection<Kind> => ({
  tab: { value: BASIC_TAB, label: '基本設定', icon: 'gear' },
  part: parts.basic,
  // Copies the fields of `piece()` into the given body and replaces those of the same name. `void`
  // drops the body that `Object.assign` returns.
  write: (body) => void Object.assign(body, parts.basic.piece()),
  panel: (live) => <BasicSectionPanel parts={parts} live={live} />,
});

function fieldsSection<Kind extends TableViewKind>({
  basis,
  picks,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> {
  // One part serves the step, the writing and the dialog, so the losses shown in the dialog belong
  // to the same part as the step.
  const part = createFieldsPart(basis, picks);
  return {
    tab: { value: FIELDS_TAB, label: '資料表欄位', icon: 'table' },
    part,
    steps: [part.step],
    write: part.write,
    rereads: part.rereads,
    // Editing depends on the right to the table's fields and not on the right to edit the view, so
    // the two can differ.
    panel: ({ table }) => (
      <FieldsSectionPanel fields={basis.fields} table={table} canEditFields={table.can_edit_fields} />
    ),
    dialogs: (answer) => <FieldChangeDialog losses={part.losses} answer={answer} />,
  };
}

function layoutSection<Kind extends TableViewKind>({ basis }: ViewBoxParts<Kind>): ViewBoxSection<Kind> {
  const part = createFieldLayoutPart(basis);
  // Comes from the same `basis.fields` that the 資料表欄位 panel edits, so both tabs work from one
  // field list.
  const fields = followedOnTab(basis.fields, basis.tab, LAYOUT_TAB);
  return {
    tab: { value: LAYOUT_TAB, label: '視圖欄位', icon: 'layout' },
    part,
    write: part.write,
    // Asks for the right on each drawing, so the panel follows `live` while the part and its edits
    // stay.
    panel: (live) => <FieldLayoutPanel part={part} fields={fields} readonly={!viewBoxCanEdit(live)} />,
  };
}

function fieldPermissionSection<Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> {
  // A copy of the basis in which `reads` is replaced by `permissionReads`. The replacement has to
  // come after the spread, which would otherwise put the original `reads` back.
  const part = createFieldPermissionPart({ ...basis, reads: basis.permissionReads });
  return {
    tab: { value: FIELD_PERMISSION_TAB, label: '欄位權限', icon: 'lock' },
    part,
    shown: part.shown,
    write: part.write,
    changesRows: part.changesRows,
    panel: () => <FieldPermissionPanel part={part} />,
  };
}

/** 作為範本分享 and the view's own Grant List share a tab. The first visible one shows its heading. */
function permissionSections<Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind>[] {
  // Both sections use this one object, so their tab value, label and icon cannot drift apart.
  const tab: BoxTab = { value: PERMISSION_TAB, label: '權限', icon: 'people' };
  const template = createViewTemplateSharePart(basis);
  const permission = createViewPermissionPart(basis);
  return [
    {
      tab,
      part: template,
      shown: template.shown,
      write: template.write,
      // A view that is not saved yet is null, and then nothing is drawn.
      panel: ({ view }) => view && <TemplateShareSectionPanel part={template} view={view} />,
    },
    {
      tab,
      part: permission,
      shown: permission.shown,
      write: permission.write,
      // Tests for undefined and not for emptiness: `{ grants: [] }` gives true, because removing
      // the last grant is a change too, while an object with neither field gives false.
      rereads: ({ owner_id: owner, grants }) => owner !== undefined || grants !== undefined,
      // The heading depends on the same `shown` test that decides about the section above. If that
      // one is shown, `titled` is false here and 權限 appears once. If it is not, this panel brings
      // the heading.
      panel: (live) => (
        <PermissionSectionPanel
          draft={permission.draft}
          word={basis.word}
          table={live.table}
          titled={!template.shown(live)}
        />
      ),
    },
  ];
}

const shareSection = <Kind extends TableViewKind>({ basis }: ViewBoxParts<Kind>): ViewBoxSection<Kind> => ({
  tab: { value: SHARE_TAB, label: '分享', icon: 'share' },
  // A view that is not saved yet has no id to publish, so the tab is left out. The panel tests for
  // null again, because TypeScript does not carry this result over.
  shown: ({ view }) => view !== null,
  // Its changes are saved at once.
  panel: ({ view }) =>
    view && (
      <div className="flex flex-col gap-5">
        <FormPaneTitle>分享</FormPaneTitle>
        <ViewPublicSection kind={basis.kind} word={basis.word} view={view} onPublished={basis.onPublished} />
      </div>
    ),
});

const transferSection = <Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> => ({
  tab: { value: TRANSFER_TAB, label: '匯入匯出', icon: 'swap' },
  // The table's id as key mounts the tab anew when the table changes, so no state of the former
  // table is kept.
  panel: (live) => <TableTransferTab key={live.table.id} basis={basis} live={live} />,
});
