import type { CustomTableField } from '../field/custom-table-field';
import { fieldTypeTraits } from '../field/field-type-traits';
import type { CardSettings, FieldLayoutEntry } from './field-layout';

/** The words that a view draws around a field's value, which the stored value never holds. */
export interface FieldAffix {
  prefix: string | null;
  suffix: string | null;
}

type Sides = Pick<CardSettings, 'prefix' | 'suffix'>;

export const takesAffix = ({ type }: Pick<CustomTableField, 'type'>): boolean =>
  fieldTypeTraits(type).takesAffix;

/** Null when nothing is left. */
export const affixSide = (side: unknown): string | null => (typeof side === 'string' && side.trim()) || null;

export function affixOf(sides: Sides, field: Pick<CustomTableField, 'type'>): FieldAffix | null {
  const affix = { prefix: affixSide(sides.prefix), suffix: affixSide(sides.suffix) };
  return takesAffix(field) && (affix.prefix || affix.suffix) ? affix : null;
}

/** The sides as a card stores them. */
export function affixSides(prefix: string | null, suffix: string | null): Sides {
  const [before, after] = [affixSide(prefix), affixSide(suffix)];
  return { ...(before && { prefix: before }), ...(after && { suffix: after }) };
}

export const withAffix = (text: string, affix: FieldAffix | null | undefined): string =>
  `${affix?.prefix ?? ''}${text}${affix?.suffix ?? ''}`;

/**
 * The affixes that a view's title picks carry. The site puts them into the titles that it builds, so a change of
 * this list outdates those.
 */
export function pickedAffixes(
  picks: readonly string[],
  fieldLayout: readonly FieldLayoutEntry[] | null,
): [token: string, prefix: string, suffix: string][] {
  const byToken = new Map(fieldLayout?.map((entry) => [entry.entry as string, entry]));
  return picks.flatMap((token): [string, string, string][] => {
    const entry = byToken.get(token);
    const [prefix, suffix] = [affixSide(entry?.prefix) ?? '', affixSide(entry?.suffix) ?? ''];
    return prefix || suffix ? [[token, prefix, suffix]] : [];
  });
}
