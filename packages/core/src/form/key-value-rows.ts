/** A row of a key-value editor, with both texts as they were typed. */
export interface KeyValueRow {
  key: string;
  value: string;
}

/** Null if there are no pairs. */
export type KeyValuePairs = Record<string, string> | null;

export const KEY_VALUE_ADD_LABEL = '新增一列';

export function removeKeyValueRowLabel(index: number): string {
  return `移除第 ${index + 1} 列`;
}

export function keyValueRowsOf(pairs: KeyValuePairs | undefined): KeyValueRow[] {
  return Object.entries(pairs ?? {}).map(([key, value]) => ({ key, value }));
}

/** Rows without a key are left out. If two rows have the same key, the later one counts. */
export function keyValuePairsOf(rows: readonly KeyValueRow[]): KeyValuePairs {
  const pairs = new Map<string, string>();
  for (const { key, value } of rows) {
    const name = key.trim();
    if (name) pairs.set(name, value);
  }
  return pairs.size > 0 ? Object.fromEntries(pairs) : null;
}

/** Returns the `typed` rows, of which some may be incomplete, unless other pairs have replaced them since. */
export function shownKeyValueRows(
  pairs: KeyValuePairs | undefined,
  typed: readonly KeyValueRow[],
): readonly KeyValueRow[] {
  const isTyped = JSON.stringify(pairs ?? null) === JSON.stringify(keyValuePairsOf(typed));
  return isTyped ? typed : keyValueRowsOf(pairs);
}

/** Whether there is a value that is in no pair, because its key is missing. */
export const hasValueWithoutKey = (rows: readonly KeyValueRow[]): boolean =>
  rows.some(({ key, value }) => key.trim() === '' && value.trim() !== '');
