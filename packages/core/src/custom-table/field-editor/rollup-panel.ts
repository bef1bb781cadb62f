import { COLUMN_STATISTICS, isColumnStatistic } from '../../dataset/statistics/column-statistics';
import type { PickerOption } from '../../form/picker-option';
import { fieldLabelOf } from '../../table-view/picks/pickable-fields';
import { fieldTokenOf } from '../field-layout/field-layout';
import type { CustomTableField } from '../field/custom-table-field';
import { isShowCalculation, SHOW_CALCULATIONS } from '../field/show-calculations';
import { BUILTIN_WORDS, titleNameOf } from '../table/builtin-names';
import type { TableCatalog } from '../table/table-catalog';
import type { FieldDraft } from './field-draft';
import { RELATION_SETTINGS_WORDS, tableNameIn } from './relation-panel';
import { rollupCalculationGroups } from './rollup-calculations';
import {
  rollupRelationPicked,
  rollupTargetOf,
  type FieldCards,
  type RollupRelationPick,
} from './rollup-settings';

export const ROLLUP_SETTINGS_WORDS = {
  relation: '關聯欄位',
  target: '目標欄位',
  calculation: '計算方式',
} as const;

const rollupTableNote = (table: string) => `需要「${table}」的權限`;

const BROKEN_LINES: Record<string, (calculation: string) => string> = {
  relation_field_gone: (calculation) => `「${calculation}」用的關聯欄位已移除，請重新設定`,
  target_table_gone: (calculation) => `「${calculation}」讀的資料表已移除，請重新設定`,
  target_field_gone: (calculation) => `「${calculation}」讀的欄位已移除，請重新設定`,
  calculation_unfit: (calculation) => `目標欄位的型態已改變，不能再算「${calculation}」，請重新設定`,
};

/** Why a saved 彙總 cannot be calculated. */
function rollupBrokenLine({
  broken,
  rollup_calculation: calculation,
}: Pick<CustomTableField, 'broken' | 'rollup_calculation'>): string | null {
  if (broken === null) return null;
  const lineOf = Object.hasOwn(BROKEN_LINES, broken) ? BROKEN_LINES[broken] : undefined;
  return lineOf?.(calculationLabel(calculation)) ?? '這個彙總現在算不出來，請重新設定';
}

function calculationLabel(calculation: string | null): string {
  if (isShowCalculation(calculation)) return SHOW_CALCULATIONS[calculation].label;
  return isColumnStatistic(calculation) ? COLUMN_STATISTICS[calculation].label : '彙總';
}

export interface RelationChoice extends PickerOption {
  pick: RollupRelationPick;
}

export interface RollupPanel {
  brokenLine: string | null;
  relation: { value: string | null; options: RelationChoice[] };
  target: {
    value: string | null;
    options: PickerOption[];
    isDisabled: boolean;
    /** Shown in place of the value while the tables are being read. */
    reading: string | null;
    /** Why there is nothing to choose. */
    note: string | null;
  };
  calculation: {
    value: string | null;
    options: PickerOption[];
    isDisabled: boolean;
    /**
     * The name of the chosen calculation. It is shown even if the linked table cannot be read and there are no options.
     */
    name: string | null;
  };
  /** The fields of the linked table, for `rollupTargetOf`. */
  targetFields: readonly CustomTableField[];
}

export interface RollupPanelSource {
  draft: FieldDraft;
  saved: CustomTableField | null;
  list: FieldCards;
  savedFields: ReadonlyMap<number, CustomTableField>;
  catalog: TableCatalog;
}

export function rollupPanelOf({ draft, saved, list, savedFields, catalog }: RollupPanelSource): RollupPanel {
  const picked = rollupRelationPicked(draft);
  const tableId = rollupTargetTableId(picked, list);
  const fields = tableId === null ? null : catalog.fieldsOf(tableId);
  const isClosed = tableId !== null && !fields;
  const target = fields && rollupTargetOf(draft, fields);
  return {
    brokenLine: saved && holdsSavedSettings(draft, saved) ? rollupBrokenLine(saved) : null,
    relation: {
      value: picked && rollupRelationValue(picked),
      options: rollupRelationChoices(list, savedFields),
    },
    target: {
      value: draft.rollup_read_field,
      options: fields ? targetFieldOptions(tableId, fields, draft, catalog) : [],
      isDisabled: !fields,
      reading: isClosed && !catalog.loaded ? RELATION_SETTINGS_WORDS.reading : null,
      note: isClosed && catalog.loaded ? rollupTableNote(tableNameIn(catalog, tableId)) : null,
    },
    calculation: {
      value: draft.rollup_calculation,
      options: rollupCalculationGroups(target),
      isDisabled: !target,
      name: draft.rollup_calculation && calculationLabel(draft.rollup_calculation),
    },
    targetFields: fields ?? [],
  };
}

/** The value of an option for a 關聯 field, whether it is saved or new. */
const rollupRelationValue = ({ id, key }: RollupRelationPick): string =>
  id === null ? `key:${key}` : `id:${id}`;

/** All 關聯 fields in the list, saved or not, whose linked table still exists. */
const rollupRelationChoices = (
  { order, drafts }: FieldCards,
  savedFields: ReadonlyMap<number, CustomTableField>,
): RelationChoice[] =>
  order.flatMap((key) => {
    const { id, type, name } = drafts[key]!;
    const saved = id === undefined ? undefined : savedFields.get(id);
    if (type !== 'relation' || (saved?.type === 'relation' && saved.broken !== null)) return [];
    const pick: RollupRelationPick = id === undefined ? { id: null, key } : { id, key: null };
    return [{ value: rollupRelationValue(pick), label: fieldLabelOf({ name }), pick }];
  });

/** The id of the table to which the chosen 關聯欄位 links, including unsaved changes. */
function rollupTargetTableId(
  picked: RollupRelationPick | null,
  { order, drafts }: FieldCards,
): string | null {
  const key = picked?.key ?? order.find((each) => picked !== null && drafts[each]?.id === picked.id);
  return (key !== undefined && drafts[key]?.relation_table_id) || null;
}

/** False once one of the settings was changed. */
const holdsSavedSettings = (draft: FieldDraft, saved: CustomTableField): boolean =>
  saved.type === 'rollup' &&
  draft.type === 'rollup' &&
  draft.rollup_relation_field_key === null &&
  draft.rollup_relation_field_id === saved.rollup_relation_field_id &&
  draft.rollup_read_field === saved.rollup_read_field &&
  draft.rollup_calculation === saved.rollup_calculation;

/** A 彙總 field cannot be chosen. A disabled field is only listed if it is the current choice. */
function targetFieldOptions(
  tableId: string | null,
  fields: readonly CustomTableField[],
  { rollup_read_field: read }: FieldDraft,
  catalog: TableCatalog,
): PickerOption[] {
  const table = catalog.tables().find(({ id }) => id === tableId);
  return [
    { value: 'title', label: table ? titleNameOf(table) : BUILTIN_WORDS.title },
    ...fields
      .map((field) => ({ field, value: fieldTokenOf(field.id) as string }))
      .filter(({ field, value }) => value === read || (!field.is_hidden && field.type !== 'rollup'))
      .map(({ field, value }) => ({ value, label: fieldLabelOf(field) })),
  ];
}
