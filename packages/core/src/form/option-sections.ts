import type { PickerOption } from './picker-option';

export interface OptionSection {
  group: string | null;
  key: string | null;
  options: PickerOption[];
}

/** Divides the options into sections of adjacent options with the same group. */
export function sectionsOf(options: readonly PickerOption[]): OptionSection[] {
  const sections: OptionSection[] = [];
  for (const option of options) {
    const { group = null, groupKey: key = null } = option;
    const last = sections.at(-1);
    if (last && last.group === group && last.key === key) last.options.push(option);
    else sections.push({ group, key, options: [option] });
  }
  return sections;
}
