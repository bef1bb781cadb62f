import {
  type MaybePicked,
  pickedOption,
  pickedValue,
  type PickerOption,
  type PickerValue,
} from './picker-option';

/**
 * Some lists have an option whose value is the empty text. The Radix select treats an empty value as "nothing picked",
 * so it gets this value instead. Code outside the picker never sees it.
 */
export const EMPTY_ROW = 'select-group:empty-row';

export function emptyRowOf<Option extends PickerOption>(options: readonly Option[]): Option | undefined {
  return options.find((option) => option.value === '');
}

export function picksEmptyRow(value: MaybePicked, options: readonly PickerOption[]): boolean {
  return value === '' && emptyRowOf(options) !== undefined;
}

/** The picker's value in the form that the Radix select needs. */
export function rowValueOf(value: MaybePicked, options: readonly PickerOption[]): PickerValue | null {
  return picksEmptyRow(value, options) ? EMPTY_ROW : pickedValue(value);
}

/** The value of an option in the form that the Radix select needs. */
export function toRowValue(value: PickerValue): PickerValue {
  return value === '' ? EMPTY_ROW : value;
}

/** The option that the closed picker shows. */
export function shownOption<Option extends PickerOption>(
  value: MaybePicked,
  options: readonly Option[],
): Option | undefined {
  return value === '' ? emptyRowOf(options) : pickedOption(options, pickedValue(value));
}

/** The value after a click on the × button. */
export function clearedValue(options: readonly PickerOption[]): '' | null {
  return emptyRowOf(options) ? '' : null;
}
