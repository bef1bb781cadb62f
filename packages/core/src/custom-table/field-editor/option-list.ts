import { movedItems } from '../../drag/drag-list';
import type { FieldOption } from '../field/custom-table-field';
import type { FieldDraft } from './field-draft';

/** The choices of a 選項 field as its card edits them. */
export type OptionList = Pick<FieldDraft, 'options' | 'option_colors'>;

/** What an edit changes. Null when it is refused. */
export type OptionListEdit = Partial<OptionList> | null;

const isTaken = (options: readonly FieldOption[], name: string, ownId?: string) =>
  options.some((option) => option.id !== ownId && option.name === name);

export function withOptionAdded({ options }: OptionList, text: string): OptionListEdit {
  const [held, name] = [options ?? [], text.trim()];
  if (!name || isTaken(held, name)) return null;
  return { options: [...held, { id: crypto.randomUUID(), name }] };
}

/** The choice keeps its id, and with it the values that chose it. */
export function withOptionRenamed(
  { options }: OptionList,
  { id }: Pick<FieldOption, 'id'>,
  text: string,
): OptionListEdit {
  const [held, name] = [options ?? [], text.trim()];
  if (!name || isTaken(held, name, id)) return null;
  return { options: held.map((option) => (option.id === id ? { ...option, name } : option)) };
}

/** `to` is a gap between the choices, as a drag counts them. */
export function withOptionMoved({ options }: OptionList, from: number, to: number): OptionListEdit {
  const moved = movedItems(options ?? [], from, to);
  return moved && { options: moved };
}

/** Null takes the colour off. */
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
