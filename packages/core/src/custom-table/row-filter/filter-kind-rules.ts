/*
 * Holds the rules by which each kind of row filter is checked, judged active and converted to and
 * from the site's form. A value from the site passes through `fromWire`, which mostly reshapes it,
 * and then through `read`, which does the checking. `isActive` and `toWire` rely on parts that
 * `read` would accept. `KINDS` is typed by kind, so a new kind does not compile without its rules.
 */
import { readInstant } from '../../datetime/datetime-field';
import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { CURRENT_USER } from '../field-layout/card-settings';
import { isBlankLikeTheServer, trimLikeTheServer } from '../trim-like-the-server';
import type { FieldFilterKind, FieldFilterParts, PickedPerson, PickedRow, Presence } from './field-filter';
import type { FilterLine } from './filter-line';
import { closingMoment, openingMoment } from './moment-bounds';
import type { FieldFilterWire } from './row-filter-wire';

type Fields = Record<string, unknown>;

/** The rules that differ between the kinds of filters. */
export interface KindRules<Parts> {
  /** Reads a stored value, without options that no longer exist. Null if nothing valid is left. */
  read(raw: Fields, line: FilterLine): Parts | null;
  /** Whether the value excludes any rows. */
  isActive(parts: Parts): boolean;
  toWire(parts: Parts): FieldFilterWire;
  /** Converts a value from the site to the form that `read` checks. */
  fromWire(wire: Fields, person: PickedPerson | null): Fields;
  /** Additional data for a stored default filter, such as the names of people. */
  keptBeside?(parts: Parts): Fields;
}

/** The highest number of characters in a text filter, the same as in a 文字 field. The site refuses a longer one. */
export const TEXT_FILTER_MAX_LENGTH = 1000;

export const KINDS: { [Kind in FieldFilterKind]: KindRules<FieldFilterParts[Kind]> } = {
  checkbox: {
    read: ({ is }) => (is === 'on' || is === 'off' ? { is } : null),
    isActive: () => true,
    toWire: ({ is }) => ({ is }),
    fromWire: ({ is }) => ({ is }),
  },

  text: {
    read: ({ contains }) => (typeof contains === 'string' && fitsTextFilter(contains) ? { contains } : null),
    // The text is stored as typed, so blanks alone are a valid value that does not filter.
    isActive: ({ contains }) => !isBlankLikeTheServer(contains),
    toWire: ({ contains }) => ({ contains: trimLikeTheServer(contains) }),
    fromWire: ({ contains }) => ({ contains }),
  },

  number: {
    // Unlike most kinds, this never returns null. Two invalid ends give two nulls, which
    // `isActive` reports as inactive.
    read: ({ min, max }) => ({ min: finiteOrNull(min), max: finiteOrNull(max) }),
    isActive: ({ min, max }) => min !== null || max !== null,
    // Compares with null because 0 is a real bound: { min: 0, max: null } is sent as { min: '0' }.
    toWire: ({ min, max }) => ({
      ...(min !== null && { min: String(min) }),
      ...(max !== null && { max: String(max) }),
    }),
    fromWire: ({ min, max }) => ({ min: writtenNumber(min), max: writtenNumber(max) }),
  },

  option: {
    read({ ids }, { field }) {
      // Without a field or options the set is empty, so `read` returns null.
      const offered = new Set(field?.options?.map(({ id }) => id));
      const kept = listOf(ids).filter((id): id is string => offered.has(id as string));
      return kept.length > 0 ? { ids: kept } : null;
    },
    isActive: ({ ids }) => ids.length > 0,
    toWire: ({ ids }) => ({ any: ids }),
    fromWire: ({ any }) => ({ ids: any }),
  },

  person: {
    read({ people }) {
      const kept = listOf(people).filter(isPickedPerson);
      return kept.length > 0 ? { people: kept.map(asPickedPerson) } : null;
    },
    isActive: ({ people }) => people.length > 0,
    toWire: ({ people }) => ({ any: people.map(({ id }) => id) }),
    fromWire: (wire, person) => ({ people: peoplePicked(wire, person) }),
    // The request carries only ids. The names are kept under the same key that `fromWire` reads
    // them from.
    keptBeside: ({ people }) => ({ people }),
  },

  moment: {
    read: ({ from, to }) => ({ from: momentOrNull(from), to: momentOrNull(to) }),
    isActive: ({ from, to }) => from !== null || to !== null,
    // `to` is converted here and back again in `fromWire`. Changing one side alone would move the
    // end of a range that is sent and read back.
    toWire: ({ from, to }) => ({
      ...(from !== null && { from }),
      ...(to !== null && { to: closingMoment(to) }),
    }),
    fromWire: ({ from, to }) => ({ from, to: typeof to === 'string' ? openingMoment(to) : null }),
  },

  rows: {
    read({ rows }) {
      const kept = listOf(rows).filter(isPickedRow);
      return kept.length > 0 ? { rows: kept.map(({ id, title }) => ({ id, title })) } : null;
    },
    isActive: ({ rows }) => rows.length > 0,
    toWire: ({ rows }) => ({ any: rows.map(({ id }) => id) }),
    fromWire({ any, rows }) {
      const named = listOf(rows).filter(isPickedRow);
      // `any` decides which rows there are and their order; `rows` only adds titles. With any
      // ['7', '9'] and a title for '7' alone, '9' stays with an empty title.
      return { rows: listOf(any).map((id) => named.find((row) => row.id === id) ?? { id, title: '' }) };
    },
    keptBeside: ({ rows }) => ({ rows }),
  },

  presence: {
    read: ({ presence }) => (isPresence(presence) ? { presence } : null),
    isActive: () => true,
    toWire: ({ presence }) => ({ presence }),
    fromWire: ({ presence }) => ({ presence }),
  },
};

export const isPresence = (raw: unknown): raw is Presence => raw === 'empty' || raw === 'notEmpty';

/** The people in the filter of a 人員 field, each once. `person` is the signed-in person, who replaces "current_user". */
function peoplePicked({ any, people }: Fields, person: PickedPerson | null): PickedPerson[] {
  const named = listOf(people).filter(isPickedPerson);
  const picked = new Map<string, PickedPerson>();
  for (const id of listOf(any)) {
    // Ids without a known person are dropped, as is "current_user" when `person` is null.
    const found = id === CURRENT_USER ? person : named.find((each) => each.id === id);
    // Compares the id of the person found, not the listed one, so someone listed both as
    // "current_user" and by id appears once, at the first position.
    if (found && !picked.has(found.id)) picked.set(found.id, found);
  }
  return [...picked.values()];
}

/**
 * Copies just these three properties and turns a missing avatar into null, because
 * `isPickedPerson` rejects undefined.
 */
export const asPickedPerson = ({
  id,
  name,
  avatarUrl,
}: Omit<PickedPerson, 'avatarUrl'> & { avatarUrl?: string | null }): PickedPerson => ({
  id,
  name,
  avatarUrl: avatarUrl ?? null,
});

const isPickedPerson = (raw: unknown): raw is PickedPerson =>
  isPlainRecord(raw) &&
  isFilledText(raw['id']) &&
  typeof raw['name'] === 'string' &&
  (raw['avatarUrl'] === null || typeof raw['avatarUrl'] === 'string');

const isPickedRow = (raw: unknown): raw is PickedRow =>
  isPlainRecord(raw) && isFilledText(raw['id']) && typeof raw['title'] === 'string';

const listOf = (raw: unknown): unknown[] => (Array.isArray(raw) ? raw : []);

/**
 * `Number.isFinite` does not convert, so the text '12' gives null here. That is why `fromWire`
 * uses `writtenNumber` first.
 */
const finiteOrNull = (raw: unknown) => (Number.isFinite(raw) ? (raw as number) : null);

/**
 * The blank check is needed because `Number('')` is 0, which would become a bound.
 */
const writtenNumber = (raw: unknown) =>
  typeof raw === 'string' && raw.trim() !== '' ? finiteOrNull(Number(raw)) : null;

const momentOrNull = (raw: unknown) => (typeof raw === 'string' && readInstant(raw) ? raw : null);

/** Counts code points like the site does, so that an emoji is one character. */
function fitsTextFilter(text: string): boolean {
  const trimmed = trimLikeTheServer(text);
  // A code point takes at most two UTF-16 units, so a text above 2000 units is surely too long and
  // need not be split. 600 emoji have 1200 units, pass here and count as 600 below.
  if (trimmed.length > TEXT_FILTER_MAX_LENGTH * 2) return false;
  return [...trimmed].length <= TEXT_FILTER_MAX_LENGTH;
}
