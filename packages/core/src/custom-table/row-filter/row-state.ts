/** The lists of rows that the filter menu offers. Exactly one of them is shown at a time. */
export const ROW_STATE_CHOICES = [
  { value: 'rows', label: '一般' },
  { value: 'archive', label: '封存' },
  { value: 'trash', label: '垃圾桶' },
] as const;

export type RowState = (typeof ROW_STATE_CHOICES)[number]['value'];

export const ROW_STATES: RowState[] = ROW_STATE_CHOICES.map(({ value }) => value);

/** The chosen 「資料狀態」. Null if it is already shown. */
export const changedRowState = (next: RowState | null, shown: RowState): RowState | null =>
  next === shown ? null : next;
