import type { PickerOption } from '../../form/picker-option';
import { isFilledText } from '../../text/is-filled-text';
import type { CustomTableField } from '../field/custom-table-field';
import { optionPillClassOf } from '../option-colors/option-colors';

type OptionField = Pick<CustomTableField, 'options' | 'option_colors'>;

/** The ids of the options that the person may select or remove. Null if all of them. */
type EditableOptions = readonly string[] | null | undefined;

export const selectOptionsOf = (field: OptionField): PickerOption[] =>
  (field.options ?? []).map(({ id, name }) => ({
    value: id,
    label: name,
    pillClass: optionPillClassOf(field, id),
  }));

export const withOptionLocks = <Option extends { value: string | number; disabled?: boolean }>(
  options: readonly Option[],
  editable: EditableOptions,
): Option[] => {
  // A set, because a field may have thousands of options.
  const unlocked = editable && new Set(editable);
  return options.map((option) =>
    unlocked && !unlocked.has(String(option.value)) ? { ...option, disabled: true } : option,
  );
};

/**
 * A field with a single value is locked if the person may not remove its option, because choosing another would do
 * that.
 */
export const isSelectLocked = (readonly: boolean, value: unknown, editable: EditableOptions): boolean =>
  readonly || (isFilledText(value) && !!editable && !editable.includes(value));

/** The ids of the chosen options, including those that the field no longer has. */
export const multiSelectValueOf = (value: unknown): string[] => [value].flat().filter(isFilledText);

export interface OptionPill {
  value: string;
  label: string;
  disabled: boolean;
  /** The class of a chosen option. */
  activeClass: string;
}

export const multiSelectPillsOf = (field: OptionField, readonly: boolean): OptionPill[] =>
  (field.options ?? []).map(({ id, name }) => ({
    value: id,
    label: name,
    disabled: readonly,
    activeClass: optionPillClassOf(field, id),
  }));

export const pickedOptionsValue = (picked: readonly string[]): string[] | null =>
  picked.length > 0 ? [...picked] : null;
