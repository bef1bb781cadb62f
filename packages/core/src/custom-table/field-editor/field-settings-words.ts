/** The texts for the settings of a field. 關聯 and 彙總 have files of their own. */
export const FIELD_SETTINGS_WORDS = {
  // oxlint-disable-next-line velmora/none-words-need-read -- depends only on the type of the field, which is known
  none: '沒有可變更的進階選項',
  newerType: '這個版本還不認得這種欄位，請更新程式後再設定',
  multiple: '單多選',
  oneValue: '單一值',
  manyValues: '多個值',
  checkboxStyle: '樣式',
  switchWords: '開關文字',
  datetimeMode: '時間區段',
  rangeScope: '日期限定',
  timeLimits: '限定時間範圍',
  options: '選項',
  addOption: '新增選項',
  optionHint: '輸入選項名稱',
  optionColor: '選項顏色',
  noColor: '無',
} as const;

export const CHECKBOX_STYLES = [
  { value: 'checkbox', label: '勾選框' },
  { value: 'toggle', label: '開關' },
] as const;

/** The settings for the texts that a switch shows while on and off. */
export const SWITCH_WORDS = {
  checkbox_true_text: { hint: '是', label: '是的文字' },
  checkbox_false_text: { hint: '否', label: '否的文字' },
} as const;
export const SWITCH_WORDS_MAX = 20;

export const DATETIME_MODES = [
  { value: 'datetime', label: '日期和時間' },
  { value: 'date', label: '只有日期' },
  { value: 'range', label: '開始和結束' },
] as const;

export const RANGE_SCOPES = { sameDay: '在同一天內', manyDays: '可以跨天' } as const;

export const TIME_LIMIT_WORDS = {
  datetime_min_time: { hour: '最早的小時', minute: '最早的分鐘' },
  datetime_max_time: { hour: '最晚的小時', minute: '最晚的分鐘' },
} as const;
export const NO_TIME_LIMIT = '不限';

export const optionNameLabel = (name: string) => `選項「${name}」的名稱`;
export const optionColorLabel = (name: string) => `選項「${name}」的顏色`;
export const removeOptionLabel = (name: string) => `移除選項「${name}」`;
