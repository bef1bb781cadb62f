import {
  type MaybePicked,
  pickedOption,
  pickedValue,
  type PickerOption,
  type PickerValue,
} from './picker-option';

/**
 * Some lists hold a row whose value is the empty text, as a choice of its own. The select primitive takes the empty
 * text for a cleared value, so inside it the row has this value instead. The picker's callers never see it.
 */
export const EMPTY_ROW = 'select-group:empty-row';

export function emptyRowOf<Option extends PickerOption>(options: readonly Option[]): Option | undefined {
  return options.find((option) => option.value === '');
}

export function picksEmptyRow(value: MaybePicked, options: readonly PickerOption[]): boolean {
  return value === '' && emptyRowOf(options) !== undefined;
}

/** The picker's value as the select primitive holds it. */
export function rowValueOf(value: MaybePicked, options: readonly PickerOption[]): PickerValue | null {
  return picksEmptyRow(value, options) ? EMPTY_ROW : pickedValue(value);
}

/** One option's value as the select primitive holds it. */
export function toRowValue(value: PickerValue): PickerValue {
  return value === '' ? EMPTY_ROW : value;
}

/** The option that the closed field shows. */
export function shownOption<Option extends PickerOption>(
  value: MaybePicked,
  options: readonly Option[],
): Option | undefined {
  return value === '' ? emptyRowOf(options) : pickedOption(options, pickedValue(value));
}

/** What the × resets the value to. */
export function clearedValue(options: readonly PickerOption[]): '' | null {
  return emptyRowOf(options) ? '' : null;
}
