export type PickerValue = string | number;

/** An option of a picker. Adjacent options with the same `group` and `groupKey` form a section. */
export interface PickerOption {
  /** Returned unchanged when the option is picked. An empty text means an option for "none". */
  value: PickerValue;
  label: string;
  /** A dimmed line under the label. Only shown by the select. */
  description?: string;
  /** Markup from the program's own icons, never text from people. */
  iconHtml?: string;
  /** Colour classes. If set, the label is shown as a pill. */
  pillClass?: string;
  tags?: readonly string[];
  /** Dimmed text at the right, such as a person's email address. */
  hint?: string;
  disabled?: boolean;
  /** The title of the section that contains the option. */
  group?: string;
  /** Distinguishes sections that have the same title or none. */
  groupKey?: string;
}

/** The value of a picker for one option. It may be missing in data from the site. */
export type MaybePicked = PickerValue | null | undefined;

export const NOTHING_PICKED = '請選擇';

/** Null if nothing is picked. 0 counts as a value, but an empty text does not. */
export function pickedValue(value: MaybePicked): PickerValue | null {
  return value == null || value === '' ? null : value;
}

export function pickedOption<Option extends PickerOption>(
  options: readonly Option[],
  picked: PickerValue | null,
): Option | undefined {
  return picked === null ? undefined : options.find((option) => option.value === picked);
}

/** Whether the field is disabled. It is if it has no options, unless they are loaded while the person types. */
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
