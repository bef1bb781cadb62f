import type { CustomTableField } from './custom-table-field';
import type { CustomTableFieldType } from './field-type';
import { formulaStatisticGroups } from './formula-statistic-groups';
import type { StatisticGroup } from './formula-statistic-groups';

/** The component that shows and edits a value. */
export type FieldInputKind =
  | 'text'
  | 'chips'
  | 'datetime'
  | 'checkbox'
  | 'select'
  | 'multi-select'
  | 'user'
  | 'picture'
  | 'relation'
  | 'system'
  | 'row-id'
  | 'rollup'
  | 'formula'
  | 'unknown';

export interface FieldTypeTraits {
  /** The site records the value with the row, such as the time of its last change. False for 公式 and 彙總. */
  isSystem: boolean;
  /** People can change the value. */
  takesWrites: boolean;
  takesDefaultValue: boolean;
  takesDefaultFilterValue: boolean;
  /** The field can be set to hold several values. */
  allowsMultiple: boolean;
  /** A view can show a prefix and a suffix with the value. */
  takesAffix: boolean;
  /** The value can be part of the title of a card or an event. */
  givesTitleWords: boolean;
  /** The column can wrap its text if the field has a single value. */
  offersColumnWrap: boolean;
  offersStatistics: boolean;
  /** What statistics can calculate with. Null if they can only count the values, or if `statisticGroupsOf` decides. */
  statisticReads: 'numbers' | 'instants' | null;
  /** Only set if the available statistics depend on the settings of the field. */
  statisticGroupsOf?: (
    field: Pick<CustomTableField, 'formula_result_type' | 'broken'>,
  ) => readonly StatisticGroup[];
  /** In the form of a workflow's node, a text box replaces the usual input of the field. */
  mapperWritesWords: boolean;
  /** The position in the type picker. Null for a type that is not offered. */
  pickerOrder: number | null;
  /** How 編輯欄位 changes the field in many rows: with a value, a tick or picked items. If `none`, it cannot. */
  bulkEdit: 'value' | 'tick' | 'pick' | 'none';
  inputKind: (field: Pick<CustomTableField, 'is_multiple'>) => FieldInputKind;
}

const UNKNOWN_FIELD_TYPE_TRAITS: FieldTypeTraits = {
  isSystem: false,
  takesWrites: false,
  takesDefaultValue: false,
  takesDefaultFilterValue: false,
  allowsMultiple: false,
  takesAffix: false,
  givesTitleWords: false,
  offersColumnWrap: false,
  offersStatistics: false,
  statisticReads: null,
  mapperWritesWords: false,
  pickerOrder: null,
  bulkEdit: 'none',
  inputKind: () => 'unknown',
};

type StatisticReads = FieldTypeTraits['statisticReads'];

/** The traits of a type whose values are typed. */
const typedType = (
  pickerOrder: number,
  offersColumnWrap = false,
  statisticReads: StatisticReads = null,
): FieldTypeTraits => ({
  isSystem: false,
  takesWrites: true,
  takesDefaultValue: true,
  takesDefaultFilterValue: true,
  allowsMultiple: true,
  takesAffix: true,
  givesTitleWords: true,
  offersColumnWrap,
  offersStatistics: true,
  statisticReads,
  mapperWritesWords: false,
  pickerOrder,
  bulkEdit: 'value',
  inputKind: ({ is_multiple }) => (is_multiple ? 'chips' : 'text'),
});

/** The traits of a type whose values are filled in by the site. */
const systemType = (pickerOrder: number, statisticReads: StatisticReads = null): FieldTypeTraits => ({
  isSystem: true,
  takesWrites: false,
  takesDefaultValue: false,
  takesDefaultFilterValue: false,
  allowsMultiple: false,
  takesAffix: false,
  givesTitleWords: true,
  offersColumnWrap: false,
  offersStatistics: true,
  statisticReads,
  mapperWritesWords: false,
  pickerOrder,
  bulkEdit: 'none',
  inputKind: () => 'system',
});

/** The properties of each type. They must agree with those of the site. */
export const FIELD_TYPE_TRAITS: Record<CustomTableFieldType, FieldTypeTraits> = {
  string: typedType(0, true),
  number: typedType(1, false, 'numbers'),
  datetime: {
    isSystem: false,
    takesWrites: true,
    takesDefaultValue: true,
    takesDefaultFilterValue: true,
    allowsMultiple: false,
    takesAffix: false,
    givesTitleWords: true,
    offersColumnWrap: false,
    offersStatistics: true,
    statisticReads: 'instants',
    mapperWritesWords: false,
    pickerOrder: 4,
    bulkEdit: 'value',
    inputKind: () => 'datetime',
  },
  checkbox: {
    isSystem: false,
    takesWrites: true,
    takesDefaultValue: true,
    takesDefaultFilterValue: true,
    allowsMultiple: false,
    takesAffix: false,
    givesTitleWords: true,
    offersColumnWrap: false,
    offersStatistics: true,
    statisticReads: null,
    mapperWritesWords: false,
    pickerOrder: 3,
    bulkEdit: 'tick',
    inputKind: () => 'checkbox',
  },
  url: typedType(5),
  email: typedType(6),
  phone: typedType(7),
  select: {
    isSystem: false,
    takesWrites: true,
    takesDefaultValue: true,
    takesDefaultFilterValue: true,
    allowsMultiple: true,
    takesAffix: false,
    givesTitleWords: true,
    offersColumnWrap: false,
    offersStatistics: true,
    statisticReads: null,
    mapperWritesWords: false,
    pickerOrder: 2,
    bulkEdit: 'pick',
    inputKind: ({ is_multiple }) => (is_multiple ? 'multi-select' : 'select'),
  },
  user: {
    isSystem: false,
    takesWrites: true,
    takesDefaultValue: true,
    takesDefaultFilterValue: true,
    allowsMultiple: true,
    takesAffix: false,
    givesTitleWords: true,
    offersColumnWrap: false,
    offersStatistics: true,
    statisticReads: null,
    mapperWritesWords: false,
    pickerOrder: 8,
    bulkEdit: 'pick',
    inputKind: () => 'user',
  },
  picture: {
    isSystem: false,
    takesWrites: true,
    takesDefaultValue: true,
    takesDefaultFilterValue: false,
    allowsMultiple: true,
    takesAffix: false,
    givesTitleWords: false,
    offersColumnWrap: false,
    offersStatistics: true,
    statisticReads: null,
    mapperWritesWords: true,
    pickerOrder: 9,
    bulkEdit: 'none',
    inputKind: () => 'picture',
  },
  relation: {
    isSystem: false,
    takesWrites: true,
    takesDefaultValue: false,
    takesDefaultFilterValue: false,
    allowsMultiple: true,
    takesAffix: false,
    givesTitleWords: false,
    offersColumnWrap: false,
    offersStatistics: true,
    statisticReads: null,
    mapperWritesWords: true,
    pickerOrder: 10,
    bulkEdit: 'pick',
    inputKind: () => 'relation',
  },
  created_at: systemType(14, 'instants'),
  updated_at: systemType(15, 'instants'),
  created_by: systemType(13),
  row_id: { ...systemType(16), inputKind: () => 'row-id' },
  rollup: {
    ...UNKNOWN_FIELD_TYPE_TRAITS,
    offersColumnWrap: true,
    pickerOrder: 11,
    inputKind: () => 'rollup',
  },
  formula: {
    ...UNKNOWN_FIELD_TYPE_TRAITS,
    givesTitleWords: true,
    offersColumnWrap: true,
    offersStatistics: true,
    statisticGroupsOf: formulaStatisticGroups,
    pickerOrder: 12,
    inputKind: () => 'formula',
  },
};

/** Uses `hasOwn`, because names like "constructor" are properties of every object. */
export const isKnownFieldType = (type: string): type is CustomTableFieldType =>
  Object.hasOwn(FIELD_TYPE_TRAITS, type);

/** For a type that this build does not know, the traits of a field that can only be read. */
export const fieldTypeTraits = (type: string): FieldTypeTraits =>
  isKnownFieldType(type) ? FIELD_TYPE_TRAITS[type] : UNKNOWN_FIELD_TYPE_TRAITS;

export const fieldTypesWhere = (test: (traits: FieldTypeTraits) => boolean): CustomTableFieldType[] =>
  (Object.keys(FIELD_TYPE_TRAITS) as CustomTableFieldType[]).filter((type) => test(FIELD_TYPE_TRAITS[type]));
