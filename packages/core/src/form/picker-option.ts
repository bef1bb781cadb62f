export type PickerValue = string | number;

/** One option of any picker. Consecutive options of the same `group` and `groupKey` make one section. */
export interface PickerOption {
  /** Handed back as it stands when picked; compared strictly. The empty text belongs to an empty row. */
  value: PickerValue;
  label: string;
  /** A second, dimmed line under the label, which the select field alone draws. */
  description?: string;
  /** Markup of the program's own icon set, never words from people. */
  iconHtml?: string;
  /** Colour classes; the label is then drawn as a pill. */
  pillClass?: string;
  tags?: readonly string[];
  /** Dimmed words at the far right, such as a person's email. */
  hint?: string;
  disabled?: boolean;
  /** The title of the section that the option stands in. */
  group?: string;
  /** Tells apart sections that share a title or have none. */
  groupKey?: string;
}

/** A single picker's value as callers hold it: read from the site, a key may be missing. */
export type MaybePicked = PickerValue | null | undefined;

export const NOTHING_PICKED = '請選擇';

/** 0 is a real pick; the empty text is none. */
export function pickedValue(value: MaybePicked): PickerValue | null {
  return value == null || value === '' ? null : value;
}

export function pickedOption<Option extends PickerOption>(
  options: readonly Option[],
  picked: PickerValue | null,
): Option | undefined {
  return picked === null ? undefined : options.find((option) => option.value === picked);
}

/** A field with nothing to pick takes no input, unless its options are fetched as the person types. */
export function isPickerOff(
  disabled: boolean | undefined,
  options: readonly PickerOption[],
  fetchesOptions = false,
): boolean {
  return Boolean(disabled) || (options.length === 0 && !fetchesOptions);
}

export function showsClear(
  clearable: boolean | undefined,
  picked: PickerValue | null,
  isOff: boolean,
): boolean {
  return Boolean(clearable) && picked !== null && !isOff;
}

/** The values stay in the order in which they were picked. */
export function togglePicked<Value extends PickerValue>(values: readonly Value[], value: Value): Value[] {
  return values.includes(value) ? values.filter((picked) => picked !== value) : [...values, value];
}
