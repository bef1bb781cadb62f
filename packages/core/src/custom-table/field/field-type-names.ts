/*
 * Gives each field type its Chinese display name; the `Record` type makes the compiler reject a
 * known type that has no name here.
 */
import type { CustomTableFieldType } from './field-type';
import { isKnownFieldType } from './field-type-traits';

/** The name of each type. */
export const FIELD_TYPE_NAMES: Record<CustomTableFieldType, string> = {
  string: '文字',
  number: '數字',
  datetime: '日期時間',
  checkbox: '核取方塊',
  url: '網址',
  email: '電子郵件',
  phone: '電話',
  select: '選項',
  user: '人員',
  picture: '圖片',
  relation: '關聯',
  created_at: '建立時間',
  updated_at: '更新時間',
  created_by: '建立者',
  row_id: '資料 ID',
  rollup: '彙總',
  formula: '公式',
};

const UNKNOWN_FIELD_TYPE_NAME = '不支援的資料型態';

/**
 * Accepts any string, because a field's `type` may be one that this build does not know.
 */
export const fieldTypeName = (type: string): string =>
  isKnownFieldType(type) ? FIELD_TYPE_NAMES[type] : UNKNOWN_FIELD_TYPE_NAME;
