/** The lists of a table's rows, as the filter menu offers them. Exactly one is shown at a time. */
export const ROW_STATE_CHOICES = [
  { value: 'rows', label: '一般' },
  { value: 'archive', label: '封存' },
  { value: 'trash', label: '垃圾桶' },
] as const;

export type RowState = (typeof ROW_STATE_CHOICES)[number]['value'];

export const ROW_STATES: RowState[] = ROW_STATE_CHOICES.map(({ value }) => value);

/** The pick of the 「資料狀態」 dropdown that a page has to follow. Null when it changes nothing. */
export const rowStateToHandOn = (next: RowState | null, shown: RowState): RowState | null =>
  next === shown ? null : next;
