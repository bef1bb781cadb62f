import { movedItems } from '../../drag/drag-list';
import type { FieldOption } from '../field/custom-table-field';
import type { FieldDraft } from './field-draft';

/** The options of a 選項 field while they are edited. */
export type OptionList = Pick<FieldDraft, 'options' | 'option_colors'>;

/** The changed parts of the list. Null if the edit is refused. */
export type OptionListEdit = Partial<OptionList> | null;

const isTaken = (options: readonly FieldOption[], name: string, ownId?: string) =>
  options.some((option) => option.id !== ownId && option.name === name);

export function withOptionAdded({ options }: OptionList, text: string): OptionListEdit {
  const [held, name] = [options ?? [], text.trim()];
  if (!name || isTaken(held, name)) return null;
  return { options: [...held, { id: crypto.randomUUID(), name }] };
}

/** The option keeps its id, so rows that have it keep their value. */
export function withOptionRenamed(
  { options }: OptionList,
  { id }: Pick<FieldOption, 'id'>,
  text: string,
): OptionListEdit {
  const [held, name] = [options ?? [], text.trim()];
  if (!name || isTaken(held, name, id)) return null;
  return { options: held.map((option) => (option.id === id ? { ...option, name } : option)) };
}

/** `to` is a position between the options, as a drag counts them. */
export function withOptionMoved({ options }: OptionList, from: number, to: number): OptionListEdit {
  const moved = movedItems(options ?? [], from, to);
  return moved && { options: moved };
}

/** Null removes the colour. */
export function withOptionColor(
  { option_colors: colors }: OptionList,
  { id }: Pick<FieldOption, 'id'>,
  color: string | null,
): OptionListEdit {
  const { [id]: _, ...others } = colors ?? {};
  return { option_colors: color === null ? others : { ...others, [id]: color } };
}

export const withoutOption = ({ options }: OptionList, { id }: Pick<FieldOption, 'id'>): OptionListEdit => ({
  options: (options ?? []).filter((option) => option.id !== id),
});
