import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import {
  BASIC_TAB,
  FIELDS_TAB,
  PERMISSION_TAB,
  SHARE_TAB,
  TRANSFER_TAB,
} from '@velmora/core/table-view/view-setting-path';
import type { BoxTab } from '@velmora/hooks/table-view/settings-box/box-tab';
import { createFieldsPart } from '@velmora/hooks/table-view/settings-box/fields-part';
import type { ViewBoxParts, ViewBoxSection } from '@velmora/hooks/table-view/settings-box/open-view-box';
import { createViewPermissionPart } from '@velmora/hooks/table-view/settings-box/permission/view-permission-part';
import { createViewTemplateSharePart } from '@velmora/hooks/table-view/settings-box/permission/view-template-share-part';
import { TransferSectionPanel } from '../../custom-table/transfer/transfer-section-panel';
import { BasicSectionPanel } from '../settings-box/basic-section-panel';
import { FieldChangeDialog } from './field-change-dialog';
import { fieldPermissionSection } from './field-permission/field-permission-section';
import { FieldsSectionPanel } from './fields-section-panel';
import { layoutSection } from './layout/layout-section';
import { PermissionSectionPanel } from './permission-section-panel';
import { SharePanel } from './sharing/share-panel';
import { TemplateShareSectionPanel } from './sharing/template-share-section-panel';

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

const basicSection = <Kind extends TableViewKind>(parts: ViewBoxParts<Kind>): ViewBoxSection<Kind> => ({
  tab: { value: BASIC_TAB, label: '基本設定', icon: 'gear' },
  part: parts.basic,
  write: (body) => void Object.assign(body, parts.basic.piece()),
  panel: (live) => <BasicSectionPanel parts={parts} live={live} />,
});

function fieldsSection<Kind extends TableViewKind>({
  basis,
  picks,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> {
  const part = createFieldsPart(basis, picks);
  return {
    tab: { value: FIELDS_TAB, label: '資料表欄位', icon: 'table' },
    part,
    steps: [part.step],
    write: part.write,
    rereads: part.rereads,
    panel: ({ table }) => (
      <FieldsSectionPanel fields={basis.fields} table={table} canEditFields={table.can_edit_fields} />
    ),
    dialogs: (answer) => <FieldChangeDialog question={part.question} answer={answer} />,
  };
}

/** 作為範本分享 and the view's own Grant List share a tab. The first visible one shows its heading. */
function permissionSections<Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind>[] {
  const tab: BoxTab = { value: PERMISSION_TAB, label: '權限', icon: 'people' };
  const template = createViewTemplateSharePart(basis);
  const permission = createViewPermissionPart(basis);
  return [
    {
      tab,
      part: template,
      shown: template.shown,
      write: template.write,
      panel: ({ view }) => view && <TemplateShareSectionPanel part={template} view={view} />,
    },
    {
      tab,
      part: permission,
      shown: permission.shown,
      write: permission.write,
      rereads: ({ owner_id: owner, grants }) => owner !== undefined || grants !== undefined,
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
  shown: ({ view }) => view !== null,
  panel: ({ view }) => (
    <SharePanel kind={basis.kind} word={basis.word} view={view} onPublished={basis.onPublished} />
  ),
});

const transferSection = <Kind extends TableViewKind>({
  basis,
}: ViewBoxParts<Kind>): ViewBoxSection<Kind> => ({
  tab: { value: TRANSFER_TAB, label: '匯入匯出', icon: 'swap' },
  panel: (live) => <TransferSectionPanel basis={basis} live={live} />,
});
