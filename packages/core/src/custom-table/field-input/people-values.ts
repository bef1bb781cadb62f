/*
 * Reads a value into a list of people, turns that list into chips, and works out the next value
 * after a pick or a removal. Changes never modify their input: they return a new value, or a new
 * `KnownPeople` that `pickedUsers` can take along with the value.
 */
import type { CustomTableField } from '../field/custom-table-field';
import { toUserShape, UNKNOWN_PERSON_NAME, type KnownPeople, type PersonValue } from '../field/person-value';

type PeopleField = Pick<CustomTableField, 'is_multiple'>;

export const NO_KNOWN_PEOPLE: KnownPeople = { names: new Map(), avatarUrls: new Map() };

/** The people in a value. */
export function pickedUsers(
  { is_multiple }: PeopleField,
  value: unknown,
  known: KnownPeople = NO_KNOWN_PEOPLE,
): PersonValue[] {
  // Wrapping and flattening treats one entry and a list alike. An entry that `toUserShape` cannot
  // read becomes an empty list, so it disappears.
  const people = [value].flat().flatMap((entry) => toUserShape(entry, known) ?? []);
  return is_multiple ? people : people.slice(0, 1);
}

export const userChips = (picked: readonly PersonValue[]) =>
  picked.map(({ id, name, avatarUrl }) => ({
    id,
    label: name ?? UNKNOWN_PERSON_NAME,
    avatarName: name ?? UNKNOWN_PERSON_NAME,
    ...(avatarUrl && { avatarUrl }),
  }));

/** A changed value contains only ids, so the names and pictures of the picked people are remembered separately. */
export const knownAfterPick = (
  known: KnownPeople,
  picked: readonly PersonValue[],
  user: PersonValue,
): KnownPeople => withPeople(known, [...picked, user]);

export const knownAfterRemove = withPeople;

export function valueAfterPick(
  { is_multiple }: PeopleField,
  picked: readonly PersonValue[],
  user: Pick<PersonValue, 'id'>,
): string | string[] {
  // The set keeps the first place of an id: picking `a` again after `a`, `b` gives `a`, `b`.
  return is_multiple ? [...new Set([...idsOf(picked), user.id])] : user.id;
}

/** Null if nobody is left. */
export function valueAfterRemove(
  { is_multiple }: PeopleField,
  picked: readonly PersonValue[],
  id: string,
): string | string[] | null {
  const left = idsOf(picked).filter((picked) => picked !== id);
  if (left.length === 0) return null;
  return is_multiple ? left : left[0]!;
}

const idsOf = (people: readonly PersonValue[]) => people.map(({ id }) => id);

function withPeople(known: KnownPeople, people: readonly PersonValue[]): KnownPeople {
  const names = new Map(known.names);
  const avatarUrls = new Map(known.avatarUrls);
  for (const { id, name, avatarUrl } of people) {
    // A person without a name must not erase a name that is already known.
    if (name !== null) names.set(id, name);
    if (avatarUrl !== null) avatarUrls.set(id, avatarUrl);
  }
  return { names, avatarUrls };
}
