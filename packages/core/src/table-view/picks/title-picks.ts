import { fieldTypeTraits } from '../../custom-table/field/field-type-traits';
import { fieldTokenOf } from '../../custom-table/field-layout/field-layout';
import { newFieldTokenOf } from '../../custom-table/field-layout/sent-field-token';
import { builtinNameOf } from '../../custom-table/table/builtin-names';
import { fieldLabelOf, visibleKeysOf, type PickableFields, type PickOption } from './pickable-fields';

/** Names 標題 among the picks. It never equals the client key of a field. */
export const TITLE_PICK = 'title';

/** The picks that make a row's title on a card or an event: 標題 and client keys of fields, in pick order. */
export type TitlePicks = readonly string[];

export const offeredTitlePicks = (list: PickableFields): string[] => [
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

/** The picks that a box opens on. `savedTokens` is null for a view that is not saved yet. */
export function seededTitlePicks(list: PickableFields, savedTokens: readonly string[] | null): string[] {
  const offered = new Map(offeredTitlePicks(list).map((pick) => [tokenOf(pick, list), pick]));
  return [...new Set((savedTokens ?? [TITLE_PICK]).flatMap((token) => offered.get(token) ?? []))];
}

/** What a person chose, less what the list does not offer. */
export const chosenTitlePicks = (list: PickableFields, values: readonly string[]): string[] => {
  const offered = offeredTitlePicks(list);
  return [...new Set(values)].filter((value) => offered.includes(value));
};

export interface HeldTitlePicks {
  picked: TitlePicks;
  /** The place of 標題 when it was hidden in this opening of the box, for when it is shown again. */
  heldTitleAt: number | null;
}

/** Returns the very same `picked` when it still holds, so that nothing that watches it is drawn again. */
export function titlePicksAfterListChange(
  { picked, heldTitleAt }: HeldTitlePicks,
  list: PickableFields,
  before: PickableFields,
): HeldTitlePicks {
  const wasHidden = before.builtinHidden.title;
  const isHidden = list.builtinHidden.title;
  const offered = offeredTitlePicks(list);
  const titleAt = picked.indexOf(TITLE_PICK);
  const next = picked.filter((pick) => offered.includes(pick));

  let held = heldTitleAt;
  if (!wasHidden && isHidden && titleAt >= 0) held = titleAt;
  if (wasHidden && !isHidden) {
    if (held !== null && !next.includes(TITLE_PICK)) next.splice(held, 0, TITLE_PICK);
    held = null;
  }
  const isSame = next.length === picked.length && next.every((pick, at) => pick === picked[at]);
  return { picked: isSame ? picked : next, heldTitleAt: held };
}

export const titlePickTokens = (picked: TitlePicks, list: PickableFields): string[] =>
  picked.map((pick) => tokenOf(pick, list));

/** Compares picks by their tokens. */
export const sameTitlePicks = (one: readonly string[], other: readonly string[]): boolean =>
  one.join() === other.join();

/** How a save names a pick. */
function tokenOf(pick: string, { order, drafts }: PickableFields): string {
  if (pick === TITLE_PICK) return TITLE_PICK;
  const id = drafts[pick]?.id;
  return id === undefined ? newFieldTokenOf(order.indexOf(pick)) : fieldTokenOf(id);
}
