import type { CustomTableField } from '../field/custom-table-field';
import { fieldTypeTraits } from '../field/field-type-traits';
import type { CardSettings, FieldLayoutEntry } from './field-layout';

/** Texts that a view shows before and after a field's value. They are not part of the stored value. */
export interface FieldAffix {
  prefix: string | null;
  suffix: string | null;
}

type Sides = Pick<CardSettings, 'prefix' | 'suffix'>;

export const takesAffix = ({ type }: Pick<CustomTableField, 'type'>): boolean =>
  fieldTypeTraits(type).takesAffix;

/** The prefix or suffix to show. Null if it is blank. */
export const affixSide = (side: unknown): string | null => (typeof side === 'string' && side.trim()) || null;

export function affixOf(sides: Sides, field: Pick<CustomTableField, 'type'>): FieldAffix | null {
  const affix = { prefix: affixSide(sides.prefix), suffix: affixSide(sides.suffix) };
  return takesAffix(field) && (affix.prefix || affix.suffix) ? affix : null;
}

/** The prefix and suffix in the form in which they are stored. */
export function affixSides(prefix: string | null, suffix: string | null): Sides {
  const [before, after] = [affixSide(prefix), affixSide(suffix)];
  return { ...(before && { prefix: before }), ...(after && { suffix: after }) };
}

export const withAffix = (text: string, affix: FieldAffix | null | undefined): string =>
  `${affix?.prefix ?? ''}${text}${affix?.suffix ?? ''}`;

/**
 * The prefixes and suffixes of the fields that make up a view's titles. The site writes them into the titles, so the
 * titles must be read again when this list changes.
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
