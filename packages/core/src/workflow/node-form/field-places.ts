import { hasSameJson } from '../../json/has-same-json';
import { ownValue } from '../../value/own-value';
import { holdsATypedWord } from './choices/saved-choice';
import { objectOf, plainObjectOf, textOf } from './held-values';
import type { NodeField } from './node-type';
import { wrapperOf } from './rows/collection-wrapper';

// The run does not read every field under its own key. A form reads each field where the run reads it, and writes it
// back there. So a node of another program stays a node of that program, and looking at a node changes nothing.

type Values = Readonly<Record<string, unknown>>;

/** Where a value sits: under a key of its level, or further inside that key's value. */
export interface FieldPlace {
  key: string;
  inside: readonly string[];
}

/** An undefined value takes the key away. */
export type FieldWrite = readonly [key: string, value: unknown];

/** Where the run reads the field in place of its own key. Null where it reads its own key. */
export function placeOf(fields: readonly NodeField[], values: Values, field: NodeField): FieldPlace | null {
  const { inWrapper, n8nKeys = [] } = field;
  const sibling = inWrapper && fields.find(({ key }) => key === inWrapper.field);
  if (sibling && wrapperOf(ownValue(values, sibling.key), sibling))
    return { key: sibling.key, inside: [inWrapper.key] };

  const picker = fields.find(
    (each) => each.typedWord?.field === field.key && holdsATypedWord(ownValue(values, each.key), each),
  );
  if (picker) return { key: picker.key, inside: [] };

  if (holdsValue(values, field.key)) return null;
  const key =
    n8nKeys.find((each) => holdsValue(values, each)) ?? n8nKeys.find((each) => Object.hasOwn(values, each));
  if (key !== undefined) return { key, inside: [] };
  return Object.hasOwn(values, field.key) ? null : optionsPlaceOf(values, field);
}

/** The value of the field as the run reads it. */
export const fieldValueIn = (fields: readonly NodeField[], values: Values, field: NodeField): unknown =>
  fieldValueAt(placeOf(fields, values, field), values, field);

/** The same at a known place, such as in the worked-out copy of the values by which the place was found. */
export function fieldValueAt(place: FieldPlace | null, values: Values, field: NodeField): unknown {
  if (!place) return withTopSettings(field, values);
  const held = valueInside(ownValue(values, place.key), place.inside);
  return field.optionsList && place.key === OPTIONS ? joinedList(held, field.optionsList) : held;
}

/** The values of a level as its fields read them, with every other key as it is. */
export function fieldValuesIn(fields: readonly NodeField[], values: Values): Record<string, unknown> {
  const read = fields.map((field) => [field.key, fieldValueIn(fields, values, field)] as const);
  return { ...values, ...Object.fromEntries(read.filter(([, value]) => value !== undefined)) };
}

/** The write that one edit makes where the field is read. For a field at the top of a form, use `fieldWrites`. */
export function fieldWrite(
  fields: readonly NodeField[],
  values: Values,
  field: NodeField,
  next: unknown,
): FieldWrite {
  const place = placeOf(fields, values, field);
  if (!place) return [field.key, next];
  return [place.key, withValueInside(ownValue(values, place.key), place.inside, next)];
}

/** Every write that one edit makes, to be applied in this order. */
export function fieldWrites(
  fields: readonly NodeField[],
  values: Values,
  field: NodeField,
  next: unknown,
): FieldWrite[] {
  if (field.readsTopFirst) return groupWrites(field, field.readsTopFirst, values, plainObjectOf(next) ?? {});
  const place = placeOf(fields, values, field);
  if (!field.optionsList || place?.key !== OPTIONS) return [fieldWrite(fields, values, field, next)];
  // The edited text cannot be split into the list again, so the list is removed. Otherwise the run would read the old
  // list once the text is cleared.
  const options = withValueInside(ownValue(values, OPTIONS), place.inside, undefined);
  return [
    [field.key, next],
    [OPTIONS, options],
  ];
}

/** The map in which other programs keep the settings that they show on request. */
const OPTIONS = 'options';

function optionsPlaceOf(values: Values, field: NodeField): FieldPlace | null {
  const options = field.fallsBackToOptions && plainObjectOf(ownValue(values, OPTIONS));
  const inside = (field.optionsKey ?? field.key).split('.');
  return options && valueInside(options, inside) !== undefined ? { key: OPTIONS, inside } : null;
}

function joinedList(held: unknown, { rows, key }: NonNullable<NodeField['optionsList']>): unknown {
  const list = objectOf(ownValue(objectOf(held), rows));
  if (!list) return held;
  return Object.values(list)
    .map((row) => textOf(ownValue(objectOf(row), key)))
    .filter((text) => text !== '')
    .join(',');
}

function withTopSettings({ key, readsTopFirst }: NodeField, values: Values): unknown {
  const held = ownValue(values, key);
  const top = (readsTopFirst ?? []).filter((each) => ownValue(values, each) !== undefined);
  if (top.length === 0) return held;
  return { ...plainObjectOf(held), ...Object.fromEntries(top.map((each) => [each, values[each]])) };
}

function groupWrites(group: NodeField, topKeys: readonly string[], values: Values, edited: Values) {
  const held = plainObjectOf(ownValue(values, group.key)) ?? {};
  const read = (plainObjectOf(withTopSettings(group, values)) ?? {}) as Values;
  // A removal of a setting that the node holds at its top takes only that one away. The group's own copy is then read,
  // and goes with the next removal.
  const isAtTop = (key: string) => topKeys.includes(key) && ownValue(values, key) !== undefined;
  const kept = Object.entries(held).filter(([key]) => ownValue(edited, key) !== undefined || isAtTop(key));
  const own = Object.entries(edited).filter(([key]) => !topKeys.includes(key));
  const next = Object.fromEntries([...kept, ...own]);

  const writes: FieldWrite[] = topKeys
    .filter((key) => !hasSameJson(ownValue(edited, key), ownValue(read, key)))
    .map((key) => [key, ownValue(edited, key)]);
  return hasSameJson(next, held) ? writes : [[group.key, next] as const, ...writes];
}

const holdsValue = (values: Values, key: string) => (ownValue(values, key) ?? null) !== null;

const valueInside = (held: unknown, path: readonly string[]): unknown =>
  path.reduce<unknown>((value, key) => ownValue(plainObjectOf(value), key), held);

function withValueInside(held: unknown, path: readonly string[], next: unknown): unknown {
  const [key, ...deeper] = path;
  if (key === undefined) return next;
  const map = plainObjectOf(held) ?? {};
  const value = withValueInside(ownValue(map, key), deeper, next);
  if (value !== undefined) return { ...map, [key]: value };
  return Object.fromEntries(Object.entries(map).filter(([each]) => each !== key));
}
