import type { CustomTableField } from '../field/custom-table-field';
import type { FieldValues } from '../../custom-data/row/custom-data-row';
import type { CustomTable } from '../table/custom-table';
import { OPTION_COLOR_PILL_CLASSES, OPTION_COLOR_PILL_PLAIN } from './option-color-looks';

/** The colours for options of a 選項 field, in the order of the colour picker. */
export const CUSTOM_TABLE_OPTION_COLORS = [
  { name: 'pink', label: '粉紅色' },
  { name: 'orange', label: '橘色' },
  { name: 'green', label: '綠色' },
  { name: 'blue', label: '藍色' },
  { name: 'purple', label: '紫色' },
] as const;

export type OptionColor = (typeof CUSTOM_TABLE_OPTION_COLORS)[number]['name'];

type ColoredField = Pick<CustomTableField, 'option_colors'>;

/** Null for an option without a colour, or with one that this build does not know. */
export function optionColorOf(field: ColoredField, optionId: string): OptionColor | null {
  const color = field.option_colors?.[optionId];
  return CUSTOM_TABLE_OPTION_COLORS.find(({ name }) => name === color)?.name ?? null;
}

export function optionPillClassOf(field: ColoredField, optionId: string): string {
  const color = optionColorOf(field, optionId);
  return color ? OPTION_COLOR_PILL_CLASSES[color] : OPTION_COLOR_PILL_PLAIN;
}

/**
 * The colour of a row's card. It is that of the row's first coloured option in the field that the view uses for
 * colours.
 */
export function boardColorOf(
  colorFieldId: number | null,
  table: Pick<CustomTable, 'fields'> | undefined,
  values: FieldValues,
): OptionColor | null {
  const field = table?.fields.find(({ id }) => id === colorFieldId);
  if (!field) return null;
  const colors = [values[field.id]]
    .flat()
    .map((id) => (typeof id === 'string' ? optionColorOf(field, id) : null));
  return colors.find((color) => color !== null) ?? null;
}
