import type { FieldWidth } from '../../custom-table/field-layout/field-layout';
import type { IconName } from '../../look/icons';

/** The widths of a field, in the order of the menu. */
export const LAYOUT_WIDTHS: readonly { width: FieldWidth; words: string }[] = [
  { width: 'full', words: '寬度：全滿' },
  { width: 'half', words: '寬度：一半' },
  { width: 'third', words: '寬度：三分之一' },
];

export const WIDTH_ICONS: Record<FieldWidth, IconName> = {
  full: 'widthFull',
  half: 'widthHalf',
  third: 'widthThird',
};

export const LAYOUT_WIDTH_GROUP_LABEL = '寬度';

/** The texts of the dialog with the settings of a field. */
export const CARD_SETTINGS_WORDS = {
  tab: '欄位設定',
  tabs: '欄位設定分類',
  required: '必填欄位',
  defaultValue: '預設值',
  defaultFilter: '預設篩選值',
  keepsDefaultFilter: '篩選器為空時，填入預設值',
  prefix: '前綴',
  suffix: '後綴',
  prefixHint: '例如 NT$',
  suffixHint: '例如 元',
  sample: '範例',
  affixNote: '前綴和後綴只在顯示時加上，不會存進資料裡。',
  uploading: '圖片還在上傳，傳完後再套用。',
  noAffix: '這個欄位不能加前綴和後綴。',
} as const;

export const cardSettingsTitle = (name: string): string => `「${name}」的設定`;

/** An example value for a type of field, shown between the prefix and the suffix. */
export const affixSample = (type: string): string => AFFIX_SAMPLES[type] ?? '文字';

const AFFIX_SAMPLES: Readonly<Record<string, string>> = {
  number: '100',
  url: 'https://example.com',
  email: 'name@example.com',
  phone: '0912345678',
};

/** Switches that use the current person or time as the default value. */
export const MARKER_WORDS = { current_user: '目前的使用者', now: '建立當下' } as const;
export type SettingMarker = keyof typeof MARKER_WORDS;

/** The accessible name contains the setting, because the same switch can appear under both 預設值 and 預設篩選值. */
export const markerSwitchName = (marker: SettingMarker, setting: string): string =>
  `${setting}：${MARKER_WORDS[marker]}`;
