import type { PickerOption } from '../../form/picker-option';
import { pickerSections } from '../../sharing/picker-sections';
import type { CustomTableField } from '../field/custom-table-field';
import type { TableCatalog } from '../table/table-catalog';
import type { FieldDraft } from './field-draft';

export const RELATION_SETTINGS_WORDS = {
  target: '目標資料表',
  thisTable: '這個資料表',
  closedTable: '無法檢視的資料表',
  reading: '讀取中…',
  pairName: '欄位名稱',
  targetGone: '目標資料表已移除，這個欄位無法再使用',
} as const;

const relationPairLabel = (table: string) => `在「${table}」顯示`;
export const relationPairNote = (table: string) => `需要「${table}」的「編輯資料欄位」權限`;

/** The table whose fields are edited. A new table has no id yet. */
export interface ThisTable {
  id: string | null;
  name: string;
}

/** The switch that adds a field with the same links to the linked table. */
export interface RelationPairPart {
  label: string;
  isOn: boolean;
  isDisabled: boolean;
  /** Why the switch is disabled. */
  note: string | null;
  /** The name of the field in the linked table. It can only be chosen when the field is added. */
  name: { value: string; isFixed: boolean } | null;
}

/** The linked table. It cannot be changed once the field is saved. */
export type RelationTargetPart =
  | { kind: 'fixed'; name: string }
  | { kind: 'pick'; value: string | null; options: PickerOption[]; reading: string | null };

export type RelationPanel =
  | { kind: 'broken'; line: string }
  | { kind: 'settings'; target: RelationTargetPart; pair: RelationPairPart | null };

export interface RelationPanelSource {
  draft: FieldDraft;
  saved: CustomTableField | null;
  catalog: TableCatalog;
  thisTable: ThisTable;
}

export function relationPanelOf(source: RelationPanelSource): RelationPanel {
  const { draft, saved, catalog, thisTable } = source;
  if (saved?.broken === 'target_table_gone' && draft.type === 'relation')
    return { kind: 'broken', line: RELATION_SETTINGS_WORDS.targetGone };
  const isFixed = saved?.type === 'relation';
  const targetId = isFixed ? saved.relation_table_id : draft.relation_table_id;
  return {
    kind: 'settings',
    target: isFixed
      ? { kind: 'fixed', name: fixedTargetName(targetId, catalog, thisTable) }
      : {
          kind: 'pick',
          value: targetId,
          options: targetOptions(catalog, thisTable),
          reading: catalog.loaded ? null : RELATION_SETTINGS_WORDS.reading,
        },
    pair: targetId === null ? null : pairPart(targetId, source),
  };
}

/** The tables to which the field can link, the current one first. */
function targetOptions(catalog: TableCatalog, thisTable: ThisTable): PickerOption[] {
  const others = catalog.tables().filter(({ id }) => id !== thisTable.id);
  return [
    ...(thisTable.id === null ? [] : [{ value: thisTable.id, label: RELATION_SETTINGS_WORDS.thisTable }]),
    ...pickerSections(others, catalog.projects()).flatMap(({ title, items }) =>
      items.map(({ id, name }) => ({ value: id, label: name, ...(title !== null && { group: title }) })),
    ),
  ];
}

function fixedTargetName(targetId: string | null, catalog: TableCatalog, thisTable: ThisTable): string {
  if (targetId !== null && targetId === thisTable.id) return RELATION_SETTINGS_WORDS.thisTable;
  if (!catalog.loaded) return RELATION_SETTINGS_WORDS.reading;
  return tableNameIn(catalog, targetId);
}

export const tableNameIn = (catalog: TableCatalog, tableId: string | null): string =>
  catalog.tables().find(({ id }) => id === tableId)?.name ?? RELATION_SETTINGS_WORDS.closedTable;

/** Null while the name and the permissions of the linked table are not known. */
function pairPart(
  targetId: string,
  { draft, saved, catalog, thisTable }: RelationPanelSource,
): RelationPairPart | null {
  const isThisTable = targetId === thisTable.id;
  if (!isThisTable && !catalog.loaded) return null;
  const name = isThisTable ? thisTable.name : tableNameIn(catalog, targetId);
  const mayPair = isThisTable || !!catalog.tables().find(({ id }) => id === targetId)?.can_edit_fields;
  const isSavedPair = saved?.type === 'relation' && saved.relation_pair;
  return {
    label: relationPairLabel(name),
    isOn: draft.relation_pair,
    isDisabled: !mayPair,
    note: mayPair ? null : relationPairNote(name),
    name: draft.relation_pair
      ? {
          value: (isSavedPair ? saved.relation_pair_name : draft.relation_pair_name) ?? '',
          isFixed: isSavedPair,
        }
      : null,
  };
}
