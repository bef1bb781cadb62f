import { fieldTypeTraits } from '../../custom-table/field/field-type-traits';
import { fieldTokenOf } from '../../custom-table/field-layout/field-layout';
import { newFieldTokenOf } from '../../custom-table/field-layout/sent-field-token';
import { builtinNameOf } from '../../custom-table/table/builtin-names';
import { fieldLabelOf, visibleKeysOf, type PickableFields, type PickOption } from './pickable-fields';

/** Means 標題 in a list of client keys. No field has this key. */
const TITLE_PICK = 'title';

/** The fields that make up the title of a card or an event, in the order in which they were picked. */
export type TitlePicks = readonly string[];

const offeredTitlePicks = (list: PickableFields): string[] => [
  ...(list.builtinHidden.title ? [] : [TITLE_PICK]),
  ...visibleKeysOf(list, (type) => fieldTypeTraits(type).givesTitleWords),
];

export const titlePickOptions = (list: PickableFields): PickOption[] =>
  offeredTitlePicks(list).map((value) => ({
    value,
    label:
      value === TITLE_PICK
        ? builtinNameOf('title', list.builtinLabels.title)
        : fieldLabelOf(list.drafts[value]),
  }));

/** The fields that are picked when the dialog opens. `savedTokens` is null for a view that is not saved yet. */
export function seededTitlePicks(list: PickableFields, savedTokens: readonly string[] | null): string[] {
  const offered = new Map(offeredTitlePicks(list).map((pick) => [tokenOf(pick, list), pick]));
  return [...new Set((savedTokens ?? [TITLE_PICK]).flatMap((token) => offered.get(token) ?? []))];
}

/** The fields of `values` that are offered. */
export const offeredOf = (list: PickableFields, values: readonly string[]): string[] => {
  const offered = offeredTitlePicks(list);
  return [...new Set(values)].filter((value) => offered.includes(value));
};

export const titlePickTokens = (picked: TitlePicks, list: PickableFields): string[] =>
  picked.map((pick) => tokenOf(pick, list));

/** Both lists contain tokens, or both client keys. */
export const sameTitlePicks = (one: readonly string[], other: readonly string[]): boolean =>
  one.join() === other.join();

/** The token of a picked field in a save request. */
function tokenOf(pick: string, { order, drafts }: PickableFields): string {
  if (pick === TITLE_PICK) return TITLE_PICK;
  const id = drafts[pick]?.id;
  return id === undefined ? newFieldTokenOf(order.indexOf(pick)) : fieldTokenOf(id);
}
